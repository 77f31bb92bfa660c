#include "lobby/tutorials/lobby_tuto_manager.h"

#include "battle/game/game_manager.h"
#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/shop/shop_helper.h"
#include "core/tutorials/tr_tuto.h"
#include "engine/lists.h"
#include "engine/storage/preferences.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/unlocks.h"
#include "rules/maps/map_locks.h"
#include "rules/text/lan.h"
#include "session/chat/hooks.h"

namespace {

// Holds what this player is taught first in the next lobby: a new mode, or the lesson that was interrupted.
std::string NextKey()
{
    return "NewMode_" + Orvane::UserId();
}

void TeachNext(TutoType lesson)
{
    Preferences::Set(NextKey(), static_cast<int>(lesson));
    Preferences::FlushSoon();
}

constexpr std::string_view kPlayed = "CheckTuto_";

std::string PlayedKey(std::string_view tutorial)
{
    return std::string(kPlayed) + std::string(tutorial);
}

// After an account is deleted, whoever plays next on this device is a new player.
const Subscription deleting = Account::Deleted.Add([](const std::string&) { Preferences::DeleteAllNaming(kPlayed); });

// Where the player finds a mode: a tab of the modes, or a card on the tab of the records.
struct ModePlace
{
    MapType mode;
    TutoType place;
};
constexpr ModePlace kModes[] = {
    {MapType::Strategy, TutoType::Dungeon_Strategy},         {MapType::Multi, TutoType::Dungeon_Multi},
    {MapType::Rank_Infinity, TutoType::Dungeon_Rank_1},      {MapType::Tarkov, TutoType::Dungeon_Tarkov},
    {MapType::Rank_Jelly, TutoType::Dungeon_Rank_JellyBoss}, {MapType::Rank_Pigeon, TutoType::Dungeon_Rank_Pigeon},
    {MapType::Crocodile, TutoType::Dungeon_Rank_Crocodile},  {MapType::Rank_Ghost, TutoType::Dungeon_Rank_Ghost},
    {MapType::Rank_Defense, TutoType::Dungeon_Rank_Defense}};

Task<> Teach()
{
    if (LobbyTutoManager::instance)
        LobbyTutoManager::instance->CheckAll();
    co_return;
}

} // namespace

const AtStart lobbyTutoManager{[] {
    Types::Add<LobbyTutoManager>();
    Lobby::AddEntryStep(Lobby::Entry::Lessons, Teach);
    SessionHooks::isPlayerTaught = [] {
        const bool isFirstBattle = SceneManager::Current() == eSceneType::InGame && GameManager::mode().isLesson;
        return LobbyTutoManager::IsChatTutorialActive_Game || isFirstBattle;
    };
}};

void LobbyTutoManager::Describe(TypeBuilder<LobbyTutoManager>& type)
{
    FIELDS(type, hand);
}

void LobbyTutoManager::OnCreated()
{
    instance.Set(this);
    ShopHelper::heroTuto = IfAlive(this, [this] { ShowTuto(TutoType::Hero_1); });
    EventManager::Add_Event(UEventType::SceneChanged, this, &LobbyTutoManager::OnSceneChanged);
}

// Whoever goes to a battle has left his lesson. But the lobby may also begin anew, as in another language.
void LobbyTutoManager::OnSceneChanged(eSceneType next)
{
    const bool isSignedIn = Account::SavedAccountType() != Account::AccountType::None;
    if (playing != TutoType::None && isSignedIn && (next == eSceneType::Title || next == eSceneType::Lobby))
        TeachNext(playing);
}

// Plays all that are due, in the order of their numbers. Many only open a feature, and have nothing to show.
Task<> LobbyTutoManager::CheckTuto()
{
    co_await PlayNext();
    for (const auto& [name, type] : kEnumNames<TutoType>) {
        const std::string played = PlayedKey(name);
        if (type == TutoType::None || !Unlocks::IsOpenNow(type) || Preferences::GetInt(played) == 1)
            continue;
        const Tutorial* lesson = Find(type);
        if (lesson)
            co_await PopUpManager::UntilIdle();
        if (lesson && IsHidden(type))
            continue;                // to be played later
        Preferences::Set(played, 1); // who leaves it halfway is not held up again
        Preferences::FlushSoon();
        if (!lesson)
            continue;
        IsChatTutorialActive_Game = true;
        co_await Play(type);
        IsChatTutorialActive_Game = false;
    }
}

void LobbyTutoManager::TeachMode(int wonStage)
{
    const auto* opened = FindIf(kModes, [wonStage](const ModePlace& one) {
        return MapLocks::GetOpeningStage(one.mode) == wonStage && MapHelper::GetMapID(one.mode) > 0;
    });
    if (opened)
        TeachNext(opened->place);
}

Task<> LobbyTutoManager::PlayNext()
{
    const auto next = static_cast<TutoType>(Preferences::GetInt(NextKey()));
    if (next == TutoType::None)
        co_return;
    co_await PopUpManager::UntilIdle();
    Preferences::Delete(NextKey());
    Preferences::FlushSoon();
    if (next == TutoType::Hero_1) { // goes on for as long as he shops, and holds up no other
        ShowTuto(next);
        co_return;
    }
    IsChatTutorialActive_Game = true;
    co_await Play(next);
    IsChatTutorialActive_Game = false;
}

Task<> LobbyTutoManager::Play(TutoType type)
{
    playing = type;
    const Tutorial* lesson = Find(type);
    const Task<> taught = lesson ? (this->*lesson->play)() : Mode(type);
    co_await taught;
    playing = TutoType::None;
}

void LobbyTutoManager::ShowTuto(TutoType type)
{
    const Tutorial* lesson = Find(type);
    if (Contains(kModes, type, &ModePlace::place) || (lesson && lesson->onCall))
        Run(Play(type));
}

std::vector<std::string> LobbyTutoManager::Callable()
{
    std::vector<std::string> names;
    for (const Tutorial& tutorial : Tutorials())
        if (tutorial.onCall)
            names.emplace_back(EnumName(tutorial.type));
    for (const ModePlace& mode : kModes)
        names.emplace_back(EnumName(mode.place));
    return names;
}

const LobbyTutoManager::Tutorial* LobbyTutoManager::Find(TutoType type)
{
    return FindEntry(Tutorials(), type, &Tutorial::type);
}

// ---- Steps

bool LobbyTutoManager::TrActive(TutoType type)
{
    const Object* place = TrTuto::TryGetTr(type);
    return place && place->ActiveInHierarchy();
}

bool LobbyTutoManager::IsHidden(TutoType type)
{
    const Object* place = TrTuto::TryGetTr(type);
    return place && !place->ActiveSelf();
}

bool LobbyTutoManager::Point(TutoType place, const char* say)
{
    const Object* target = TrTuto::TryGetTr(place);
    if (target)
        hand->Show(*target, say ? Lan::Get(say) : "");
    return target;
}

bool LobbyTutoManager::Point(const Component* target, const char* say)
{
    if (target)
        hand->Show(*target->object, say ? Lan::Get(say) : "");
    return target;
}

Task<> LobbyTutoManager::PointInList(std::function<const Component*()> find, std::function<bool()> isOver,
                                     const char* say)
{
    const std::function<bool()> follow = [this, find, isOver, say] {
        if (isOver())
            return true;
        const Component* cell = find();
        if (!cell)
            hand->Hide();
        else if (hand->Target() != cell->object)
            Point(cell, say);
        return false;
    };
    co_await Until(follow);
    hand->Hide();
}
