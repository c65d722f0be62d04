/** What a civilian or an animal does by itself, since nobody commands it. */
export class Creature {
  // Civilians.
  civName = '';
  civAct: 'pushups' | 'laptop' | 'jog' | null = null;
  /** Seconds until the activity ends. On the host, a jog ends after `civActN` more points instead. */
  civActT = 0;
  civActN = 0;
  /** One of the two civilians with names, who wander about, exercise and chat. */
  civWander = false;
  civWanderTimer = 0;
  /** A jogger's lap: the angle of the next point in radians, the direction (1 is clockwise), and the middle in px. */
  civJogA = 0;
  civJogDir: 1 | -1 = 1;
  civJogX = 0;
  civJogY = 0;
  civBubble: { age: number; duration: number } | null = null;
  /** On a guest's machine: the civilian's smoothed speed, px/s. */
  civSpd = 0;

  // Animals.
  /** Seconds until the next search for buildings to run from, and for explosions. Civilians ignore explosions. */
  bldgFleeScan = 0;
  critterFleeScan = 0;
  critterFleeing = false;
  critterFleeTimer = 0;
  critterWanderTimer = 0;
}
