import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import type { GameWindow } from './window';
import { keepAbove } from './x-windows';

export interface FileKind {
  typeName: string;
  extension: string;
  defaultName: string;
}

interface FileQuestion {
  saves: boolean;
  title: string;
  kind: FileKind;
}

/**
 * Shows the system's file dialog and returns the chosen path, or null if the player closed it. A saved file always gets
 * the ending of its kind, since the dialog for opening files only shows files with that ending.
 */
export async function askForFile(win: GameWindow, question: FileQuestion): Promise<string | null> {
  const ending = `.${question.kind.extension}`;
  let proposal = join(homedir(), question.kind.defaultName);
  for (;;) {
    const path = await showDialog(win, question, proposal);
    if (!path || !question.saves || path.toLowerCase().endsWith(ending)) return path;
    proposal = path + ending;
    // The dialog has only checked the name without the ending. If a file with the ending exists, it must ask again
    // before that file is replaced.
    if (!existsSync(proposal)) return proposal;
  }
}

async function showDialog(win: GameWindow, question: FileQuestion, proposal: string): Promise<string | null> {
  // The game's window takes no input while the dialog is open.
  await win.browser.send('Input.setIgnoreInputEvents', { ignore: true }, win.sessionId);
  try {
    for (const program of dialogPrograms(question, proposal)) {
      const answer = await runDialog(program, win);
      if (answer !== 'missing') return answer.path;
    }
  } finally {
    await win.browser.send('Input.setIgnoreInputEvents', { ignore: false }, win.sessionId);
  }
  if (question.saves) throw new Error('No file dialog was found: install zenity or kdialog.');
  return askThroughPage(win, question.kind);
}

/**
 * The programs that can show the dialog, in the order in which they are tried. Texts are passed as arguments or
 * variables, never inside a script, where they could run as code.
 */
function dialogPrograms({ saves, title, kind }: FileQuestion, proposal: string): DialogProgram[] {
  const { typeName, extension } = kind;
  const pattern = `*.${extension}`;
  const folder = dirname(proposal);
  const name = basename(proposal);
  if (process.platform === 'darwin') {
    const script = saves ? MAC_SAVE : MAC_OPEN;
    return [{ name: 'osascript', args: ['-e', script, title, folder, saves ? name : extension] }];
  }
  if (process.platform === 'win32') {
    const question = { title, filter: `${typeName}|${pattern}`, extension, folder, name: saves ? name : '' };
    const env = { DROVANE_DIALOG: JSON.stringify(question) };
    return [{ name: 'powershell', args: ['-NoProfile', '-STA', '-Command', saves ? WINDOWS_SAVE : WINDOWS_OPEN], env }];
  }
  const start = saves ? proposal : `${folder}/`;
  return [
    {
      name: 'zenity',
      args: [
        '--file-selection',
        '--modal',
        ...(saves ? ['--save', '--confirm-overwrite'] : []),
        `--filename=${start}`,
        `--title=${title}`,
        `--file-filter=${typeName} | ${pattern}`,
      ],
      cancelCode: 1,
    },
    {
      name: 'kdialog',
      args: ['--title', title, saves ? '--getsavefilename' : '--getopenfilename', start, `${typeName} (${pattern})`],
      cancelCode: 1,
    },
  ];
}

/** A dialog program prints the chosen path. If the player cancels, it prints nothing or ends with `cancelCode`. */
interface DialogProgram {
  name: string;
  args: string[];
  env?: Record<string, string>;
  cancelCode?: number;
}

const MAC_SAVE = macDialog('choose file name', 'default name (item 3 of argv)');
const MAC_OPEN = macDialog('choose file', 'of type {item 3 of argv}');
const WINDOWS_SAVE = windowsDialog('SaveFileDialog');
const WINDOWS_OPEN = windowsDialog('OpenFileDialog');

/** Without `activate`, the dialog may open behind the game. */
function macDialog(command: string, detail: string): string {
  return `on run argv
  try
    activate
  end try
  set firstFolder to POSIX file (item 2 of argv) as alias
  try
    return POSIX path of (${command} with prompt (item 1 of argv) default location firstFolder ${detail})
  on error number -128
    return ""
  end try
end run`;
}

/** Without an owner that stays on top, the dialog may open behind the game. */
function windowsDialog(type: string): string {
  return `$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Windows.Forms
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
$question = $env:DROVANE_DIALOG | ConvertFrom-Json
$dialog = New-Object System.Windows.Forms.${type}
$dialog.Title = $question.title
$dialog.Filter = $question.filter
$dialog.DefaultExt = $question.extension
$dialog.InitialDirectory = $question.folder
$dialog.FileName = $question.name
$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileName }`;
}

/**
 * Runs a dialog program, and ends it when the game's window closes: otherwise, it would keep the game's process alive.
 */
function runDialog(
  { name, args, env, cancelCode }: DialogProgram,
  { browser, closed }: GameWindow,
): Promise<{ path: string | null } | 'missing'> {
  return new Promise((resolve, reject) => {
    const child = spawn(name, args, { stdio: ['ignore', 'pipe', 'ignore'], env: { ...process.env, ...env } });
    closed.then(() => child.kill());
    if (process.platform === 'linux') child.once('spawn', () => keepAbove(child, browser.process.pid!));
    let output = '';
    child.stdout.setEncoding('utf8').on('data', (text) => {
      output += text;
    });
    child.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') resolve('missing');
      else reject(error);
    });
    child.on('close', (code) => {
      if (code === 0) resolve({ path: output.replace(/\r?\n$/, '') || null });
      else if (code === cancelCode) resolve({ path: null });
      else reject(new Error(`The file dialog failed (${name} ended with ${code}).`));
    });
  });
}

/** Without a dialog program, the browser's own file chooser is used, which can open files but not save them. */
async function askThroughPage({ browser, sessionId }: GameWindow, kind: FileKind): Promise<string | null> {
  const expression = `new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = '.${kind.extension}';
    input.onchange = () => resolve(input.files[0]);
    input.oncancel = () => resolve(null);
    input.click();
  })`;
  const options = { expression, awaitPromise: true, userGesture: true };
  const { result } = await browser.send('Runtime.evaluate', options, sessionId);
  if (!result.objectId) return null;
  return (await browser.send('DOM.getFileInfo', { objectId: result.objectId }, sessionId)).path;
}
