// Starts a tool: `node tools/run.mjs NAME ARGUMENTS` calls `run(arguments)` of tools/NAME.ts.
// A Node that is too old for the game can still read this file, and says so.
if (import.meta.dirname) {
  import('./setup/launch.mjs');
} else {
  console.error(
    `Drovane needs Node 20.11 or newer, and this is ${process.version}. Install a newer one and try again.`,
  );
  process.exitCode = 1;
}
