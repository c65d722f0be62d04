/**
 * What is new, for players: the newest release first. Of that release, the main menu shows the first line in each of
 * the first three sections.
 */
export const CHANGELOG = `
v0.9.72 — 24 December 2026
────────────────────────
── FIRST OIL ──
Company
• Play together: up to eight commanders on one network or over the internet, as friends or as foes
• Two of you can command one side, and whoever drops out finds the seat again
• The computer commanders talk, remember an insult and answer when you write to them
The sandbox
• Set up any battle for any colour, freeze time, and pass the scene on as a file
Command
• Skirmish is open: up to seven computer commanders, each with a temper
• Teams, eight colours and a start position for every seat, or let the dice place you
• Pick how a side falls: with its Command Center, its base, or its last building
The land
• Fourteen kinds of maps, from one dry continent to islands that only ships and aircraft can cross
• Load a map from a file, or keep rolling new coastlines until you like one
• Peace time, rich oil and double income for those who want to build first
The war room
• Every order has a key, and every key can be yours: see Options, Hotkeys
• The interface grows with your screen, or stays the size that you tell it to
• The match report keeps the graphs of who pumped, who built and who lost what
• Eight pieces of music for the long hours at the pumps
`
  .trim()
  .split('\n');
