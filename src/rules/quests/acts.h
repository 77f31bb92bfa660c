// What a player does and missions count. Acts that belong to one unit, synergy or mode stand in the tables that count
// them, by the quest chart's number.
#pragma once

#include "rules/quests/quest_types.h"

namespace Act {

// ---- In battle. How far he has come is counted by the map's number.
inline constexpr MissionType KillMonster = MissionType::_1, ReachStage = MissionType::_2, ReachLesson = MissionType::_3,
                             PlayMode = MissionType::_4, PlayBattle = MissionType::_5, KillBoss = MissionType::_6,
                             PlayStage = MissionType::_7, WinStage = MissionType::_8, PlayMatch = MissionType::_101,
                             KillBossWithRobots = MissionType::_201;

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
