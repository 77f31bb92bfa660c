// What the two players of a match tell each other: the calls (RPCType) with what each carries, and the values that one
// writes and both read. Calls travel as SimpleJson.
//
// A partner's program may be changed or older: for a call that can't be right ReadMatch gives nothing, and it is
// ignored.
#pragma once

#include "engine/json/json.h"
#include "engine/templates/named_enum.h"
#include "rules/items/item_types.h"
#include "rules/units/unit_types.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace MatchRules {

inline constexpr int kPlayers = 2;
inline constexpr int kLongestCall = 492;                      // bytes
inline constexpr int kLongestPick = 512, kLongestInfo = 1024; // characters
inline constexpr const char* kGuildRoom = "guild";            // type of the rooms that lead to the guild dungeon
inline constexpr int kMostLives = 20;
inline constexpr std::string_view kScenes[] = {"05.Loading_PvP", "11.PvE"}; // that one player loads for all

} // namespace MatchRules

// Why a session ended or did not begin.
NAMED_ENUM(ShutdownReason, Ok,
           IncompatibleConfiguration, // another version, or other tables
           InvalidArguments,
           GameClosed, // no further player may join
           GameNotFound, MaxUsersReached, InvalidRegion, GameIsFull, GameNameTaken, InvalidAuthentication,
           CustomAuthenticationFailed, AuthenticationTicketExpired, ServiceTimeout, ConnectionTimeout,
           ConnectionRefused, OperationTimeout, Error);

// ---- Choosing heroes, towers and weapons

enum class PickPhase : int32_t
{
    Hero,
    Tower_1,
    Tower_2,
    Tower_3,
    Tower_4,
    Tower_5,
    Tower_6,
    Item_1, // main weapon
    Item_2, // sub weapon
    Max     // all picked
};

struct FusionPlayerInfo // what a player shows of himself, and the two offers of each phase
{
    struct Hero
    {
        UnitType t{};
        int l = 0; // level
        int s = 0; // skin id
        RECORD(t, l, s);
    };
    struct Unit
    {
        UnitType t{};
        int l = 0;
        PickPhase p{};
        RECORD(t, l, p);
    };

    int id = 0; // player id in the session, from 1
    std::string n;
    int l = 0; // language
    int a = 0; // account level
    std::vector<Hero> h;
    std::vector<ItemType> i, i2; // main and sub weapons
    std::vector<Unit> t;
    RECORD(id, n, l, a, h, i, i2, t);

    const Unit& GetTower(PickPhase phase, int pick) const;
    bool Check() const;
};

struct RpcPick
{
    PickPhase phase{};
    int id = 0;  // of the player who picks
    int idx = 0; // which of the two offers
    RECORD(phase, id, idx);
    bool Check() const;
};

struct PickInfo
{
    int id = 0;
    std::vector<RpcPick> l; // one for each phase, in order
    RECORD(id, l);

    bool IsEnd() const { return l.size() == static_cast<size_t>(PickPhase::Max); }
    int GetPick(PickPhase phase) const { return l.at(static_cast<size_t>(phase)).idx; }
    bool Check() const;
};

// ---- Calls

enum class RPCType : int32_t
{
    Pick,            // RpcPick; only raised in the own game
    GameResult,      // carries nothing: the sender's battle has ended
    AppPause,        // RpcAppPause
    RoomDataChanged, // RpcRoomDataChanged
    SendBuff,        // RpcSendUnit
    Chat,            // RpcChat
    UnitChanged,     // RpcUnitChanged
    LifeChanged      // RpcLifeChanged
};

struct RpcAppPause
{
    bool p = false;
    RECORD(p);
};

enum class RcpRoomChangedType : int32_t
{
    Clear,
    Move
};

struct RpcRoomDataChanged
{
    int id = 0; // of the room
    RcpRoomChangedType type{};
    RECORD(id, type);
    bool Check() const { return type == RcpRoomChangedType::Clear || type == RcpRoomChangedType::Move; }
};

struct RpcSendUnit
{
    std::string b;      // the offer, a Buff_Select
    float a = 0, h = 0; // what the sender has gained by sending, attack and hit points in %
    RECORD(b, a, h);
    bool Check() const { return a >= 0 && a < 1e6f && h >= 0 && h < 1e6f; }
};

struct RpcChat
{
    enum class ChatType : int32_t
    {
        User, // typed
        BuffSelect,
        AddUnit,
        SendBuff,
        RoomChanged
    };

    ChatType type{};
    std::string msg;
    RECORD(type, msg);
    bool Check() const { return type >= ChatType::User && type <= ChatType::RoomChanged && !msg.empty(); }
};

struct RpcUnitChanged
{
    struct Unit
    {
        UnitType t{};
        int c = 0; // cards
        RECORD(t, c);
    };

    std::vector<Unit> units;
    RECORD(units);
    bool Check() const;
};

struct RpcLifeChanged
{
    int life = 0;
    RECORD(life);
    bool Check() const { return life >= 0 && life <= MatchRules::kMostLives; }
};

template <class Record>
std::optional<Record> ReadMatch(const std::string& json)
{
    std::optional<Record> record = SimpleJson::Parse<Record>(json);
    if constexpr (requires { record->Check(); })
        if (record && !record->Check())
            record.reset();
    return record;
}
