// Phase: what the running battle is about. It is one value, so that no two of these can be true at once, and MapManager
// alone sets it. Whether the battle has ended is told by GameState: it may end in each of them.
//
//     strategy    Placing → Standstill → Fight → FightWon → Placing … LastFight → Won
//     arena       Placing → Standstill → Fight → Standstill → Placing …
//     runs        Fight → Open → Fight …, and when a boss wins them → Won
//     extraction  the same, and ExitFight → ExitWon → ExitOpen → Open
//     others      Fight → Won, in the defence → Lost
#pragma once

enum class Phase
{
    Placing,    // the player places who will fight
    Standstill, // nobody is placed any more: the horn sounds, or the fight is over
    // ---- In all others fighters act
    Fight,     // of a stage, the last wave's boss decides the battle
    LastFight, // its boss does
    ExitFight, // so does that of an exit, unless the player goes on
    FightWon,  // the next one is prepared in a moment; a fall costs no life
    Open,      // the room's doors are open
    // ---- In all others the battle is decided
    ExitWon,  // the way out is free: first the player chooses his prize, …
    ExitOpen, // … then whether he leaves
    Won,      // only the end is missing
    Lost
};
