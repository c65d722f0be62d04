/** The main menu shows one of these at random: the words of a field officer who has seen everything. */
export const SLOGANS = `
Hold the derrick. Hold your lunch.
Oil first. Medals later.
Dig in. Pump out.
The map is a suggestion. The mines aren't.
Walls don't complain. Recruits do.
Bring me their Command Center. Any condition.
If it floats, sink it.
Reverse gear is a tactic too.
Nobody panics until I say so.
Power first, soldier. Lights on, guns on.
Count your tanks. Then count theirs.
That noise was ours. Probably.
Retreat? We are attacking backwards.
Coffee is a strategic resource.
Every barrel has a name on it. Make it ours.
Scouts die so plans can live. Send two.
A turret never asks for leave.
Shoot the medic last. It's only polite.
Bridges are where plans go to die.
Keep your ships wet and your powder dry.
Today's front is tomorrow's parking lot.
You can't spend oil from a crater.
Artillery: because walking over is rude.
Stand still. You make a better target.
Quiet front. I don't like it.
Snipers don't miss you. They just don't miss.
Build wide, strike narrow.
The enemy gets a vote. Take away the pen.
One more derrick. I know I said that before.
If the radar is clean, clean the radar.
Heavy tanks. Light hearts.
Your flank called. It's gone.
I asked for a wall, not a sculpture.
Submarines are a rumour with torpedoes.
Never interrupt an enemy who is out of oil.
Fix it, fuel it, fire it.
Infantry: the original smart weapon.
Bury the cables before they bury you.
Victory smells like diesel.
Check your corners. Check theirs harder.
Two barracks are a plan. Three are a problem.
Sleep is for the side that's winning.
The sea is just land with ambition.
Upgrades win wars. Accountants win upgrades.
No plan survives the first right click.
Some call it smoke. I call it progress.
Good fences make nervous neighbours.
We were never lost. The map was.
Aim for the expensive ones.
The pipeline doesn't care who wins. I do.
Spread out. One shell, one funeral.
Read the minimap. It reads you.
Anyone can start a war. Try affording one.
Keep calm and rotate the turret.
Peace time is building time.
The last drop is always under their base.
Report in. Or at least fall dramatically.
The dog outranks you.
When in doubt, more smoke.
An idle factory is an act of treason.
Push at dawn. Or now. Now is good.
A hill is a hill until somebody wants it.
I've seen better lines in a school play.
Engineers: cheaper than a new turret.
Loot nothing. Drill everything.
First wave knocks. Second wave enters.
You only need one bridge. They know it too.
Permission to win granted.
Odell walled himself in. Again.
Odell says the mine was clearly marked.
Odell tested the brakes. With a dock.
Do not let Odell near the silo.
Odell beat the newbie AI. On his fifth try.
Odell sold the power plant to buy lamps.
Odell reports no bugs. We sent a search party.
Whoever armed Odell, see me after this.
Odell found the edge of the map. Headfirst.
Odell's tank has three stars and no driver.
`
  .trim()
  .split('\n');
