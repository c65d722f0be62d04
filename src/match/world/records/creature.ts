/** What a civilian or an animal does by itself, since nobody commands it. */
export class Creature {
  // Civilians.
  civName = '';
  civAct: 'pushups' | 'laptop' | 'jog' | null = null;
  civActT = 0;
  civActN = 0;
  civWander = false;
  civWanderTimer = 0;
  civJogA = 0;
  civJogDir: 1 | -1 = 1;
  civJogX = 0;
  civJogY = 0;
  civBubble: { age: number; duration: number } | null = null;
  civSpd = 0;

  // Animals.
  bldgFleeScan = 0;
  critterFleeScan = 0;
  critterFleeing = false;
  critterFleeTimer = 0;
  critterWanderTimer = 0;
}
