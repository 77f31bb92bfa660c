// The deeds of a player that missions count.
#pragma once

#include "rules/quests/quest_types.h"

namespace Act {

// ---- In battle. ReachStage and ReachLesson hold the highest map id.
inline constexpr MissionType KillMonster{1}, ReachStage{2}, ReachLesson{3}, PlayMode{4}, PlayBattle{5}, KillBoss{6},
    PlayStage{7}, WinStage{8}, PlayMatch{101}, KillBossWithRobots{201}, MergeToRare{41}, MergeToUnique{42},
    MergeToLegend{44}, MergeToMystic{45};

// These are MissionType values, so QuestHelper::GetMissionQuest can take one directly and return
// the quest rows whose Mission column holds the same number. A number changed here no longer finds
// its rows unless the chart changes with it.
inline constexpr MissionType SummonHammerer{301}, SummonGunblade{304}, SummonBoxingHare{307}, SummonFireHydra{308},
    SummonGuardianLion{309}, SummonRune{310}, SummonSpiritOwl{311}, SummonChameleonGunner{312},
    SummonDrunkenMaster{313};

// MissionType has a fixed underlying type, which is what lets plain integers in braces initialise
// it without a cast.
inline constexpr MissionType ActivateMultiRace{401}, ActivateMultiShot{402}, ActivateMystery{403},
    ActivateAngelFeather{404}, ActivateBird{405};

namespace NewestHero {

// Several names repeat those of the enclosing namespace with other numbers: Act::WinStage is 8,
// Act::NewestHero::WinStage is 904. Without the qualifier a caller would count towards the wrong
// missions.
inline constexpr MissionType WinStage{904}, PlayInfinity{905}, PlayJelly{906}, PlayPigeon{907}, PlayTarkov{908},
    PlayStrategy{909}, PlayMatch{910}, PlayStage{911}, KillMonster{912}, KillBoss{913}, PlayMinute{914};

} // namespace NewestHero

// ---- In the lobby
inline constexpr MissionType LevelUnit{20}, LevelHero{21}, LevelSlot{22}, MergeItems{23}, LearnAbility{24},
    DrawPart{25}, LevelPart{26}, WatchAd{30}, LockItem{31}, EquipItem{32}, SpendTicket{35}, OpenItemBox{36},
    OpenUnitBox{37}, BuyDailyGood{50}, Attend{51}, SendGift{52}, DrawBingo{60}, RollDice{61}, CheckInAtGuild{81},
    DonateToGuild{82}, PlayGuildDungeon{83}, LogIn{84}, BuyInGuildShop{85}, ShareInvitation{86}, LinkAccount{91};

} // namespace Act
