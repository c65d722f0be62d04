// Starts a tool: `node tools/run.mjs NAME ARGUMENTS` calls `run(arguments)` of tools/NAME.ts.
// This file also runs on a Node that is too old for the game, and then says so.
if (import.meta.dirname) {
  import('./setup/launch.mjs');
} else {
  console.error(
    `Drovane needs Node 20.11 or newer, and this is ${process.version}. Install a newer one and try again.`,
  );
  process.exitCode = 1;
}
