// What a player does and missions count.
#pragma once

#include "rules/quests/quest_types.h"

namespace Act {

// ---- In battle. How far he has come is counted by the map's number.
inline constexpr MissionType KillMonster = MissionType::_1, ReachStage = MissionType::_2, ReachLesson = MissionType::_3,
                             PlayMode = MissionType::_4, PlayBattle = MissionType::_5, KillBoss = MissionType::_6,
                             PlayStage = MissionType::_7, WinStage = MissionType::_8, PlayMatch = MissionType::_101,
                             KillBossWithRobots = MissionType::_201, MergeToRare = MissionType::_41,
                             MergeToUnique = MissionType::_42, MergeToLegend = MissionType::_44,
                             MergeToMystic = MissionType::_45;

inline constexpr MissionType SummonHammerer = MissionType::_301, SummonGunblade = MissionType::_304,
                             SummonBoxingHare = MissionType::_307, SummonFireHydra = MissionType::_308,
                             SummonGuardianLion = MissionType::_309, SummonRune = MissionType::_310,
                             SummonSpiritOwl = MissionType::_311, SummonChameleonGunner = MissionType::_312,
                             SummonDrunkenMaster = MissionType::_313;

inline constexpr MissionType ActivateMultiRace = MissionType::_401, ActivateMultiShot = MissionType::_402,
                             ActivateMystery = MissionType::_403, ActivateAngelFeather = MissionType::_404,
                             ActivateBird = MissionType::_405;

namespace NewestHero {

inline constexpr MissionType WinStage = MissionType::_904, PlayInfinity = MissionType::_905,
                             PlayJelly = MissionType::_906, PlayPigeon = MissionType::_907,
                             PlayTarkov = MissionType::_908, PlayStrategy = MissionType::_909,
                             PlayMatch = MissionType::_910, PlayStage = MissionType::_911,
                             KillMonster = MissionType::_912, KillBoss = MissionType::_913,
                             PlayMinute = MissionType::_914;

} // namespace NewestHero

// ---- In the lobby
inline constexpr MissionType LevelUnit = MissionType::_20, LevelHero = MissionType::_21, LevelSlot = MissionType::_22,
                             MergeItems = MissionType::_23, LearnAbility = MissionType::_24,
                             DrawPart = MissionType::_25, LevelPart = MissionType::_26, WatchAd = MissionType::_30,
                             LockItem = MissionType::_31, EquipItem = MissionType::_32, SpendTicket = MissionType::_35,
                             OpenItemBox = MissionType::_36, OpenUnitBox = MissionType::_37,
                             BuyDailyGood = MissionType::_50, Attend = MissionType::_51, SendGift = MissionType::_52,
                             DrawBingo = MissionType::_60, RollDice = MissionType::_61,
                             CheckInAtGuild = MissionType::_81, DonateToGuild = MissionType::_82,
                             PlayGuildDungeon = MissionType::_83, LogIn = MissionType::_84,
                             BuyInGuildShop = MissionType::_85, ShareInvitation = MissionType::_86,
                             LinkAccount = MissionType::_91;

} // namespace Act
