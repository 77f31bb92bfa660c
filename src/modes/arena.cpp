#include "modes/arena.h"

#include "battle/fighters/battle_helper.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "engine/lists.h"
#include "field/records/buff_icons.h"
#include "field/records/statistics_manager.h"
#include "modes/arena_line_up.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

const AtStart arena{[] { Types::Add<ArenaGround, Kelmir_Arena>(); }};

namespace {

constexpr int kEntry = -1, kPrize = 2; // points of a fight and of a won one
constexpr float kAfterFight = 1;
constexpr size_t kSlot = 0; // the only line-up of each side in use

// False when the player gives up.
Task<bool> AskToRetry()
{
    Popup_Common* dialog = ShopHelper::NetworkError({}, {});
    if (!dialog)
        co_return false;
    co_return co_await dialog->Answer();
}

// Those whom the player has fought come last; when he has fought all of them, it begins anew.
std::vector<std::string> FoughtLast(std::vector<std::string> users)
{
    UserEtc& memory = LocalSaving::GetEtc();
    const auto isFought = [&memory](const std::string& user) {
        return Contains(memory.l_arenaUsers, user, &UserEtc::ArenaUser::userId);
    };
    if (!users.empty() && std::ranges::all_of(users, isFought))
        memory.RemoveAllArenaUsers();
    std::ranges::stable_sort(users, {}, isFought);
    return users;
}

} // namespace

// ---- ArenaGround

std::vector<Vec2> ArenaGround::GetTiles() const
{
    std::vector<Vec2> middles;
    for (const Rect& area : areas)
        for (float x = area.min.x; x < area.max.x; ++x)
            for (float y = area.min.y; y < area.max.y; ++y)
                middles.push_back({x + 0.5f, y + 0.5f});
    return middles;
}

// ---- Kelmir_Arena

void Kelmir_Arena::Describe(TypeBuilder<Kelmir_Arena>& type)
{
    FIELDS(type, _map, vHero_Atk, vHero_Def, oTrash, oSave, oBattle, oNext, oLeave, gridTile_OnOff, oHelp, tHelp,
           tPoint, oResult, winOrLose, tRival, tScore);
    OPERATIONS(type, OnClick_Save, OnClick_Battle, OnClick_Next, OnClick_Okay, OnClick_Leave);
}

ArenaType Kelmir_Arena::Side()
{
    return GameManager::outData().level == 0 ? ArenaType::Defense : ArenaType::Attack;
}

void Kelmir_Arena::OnCreated()
{
    instance.Set(this);
    MapManager::instance->SetMap(*_map);
    oTrash->SetActive(false);
    ShowButtons(false);
    gridTile_OnOff->Set(Side() == ArenaType::Defense);
    EventManager::Add_Event(UEventType::UnitCreated, this, &Kelmir_Arena::UnitCreated);
    EventManager::Add_Event(UEventType::UnitReturned, this, &Kelmir_Arena::UnitReturned);
    EventManager::Add_Event(UEventType::UnitDrag, this, &Kelmir_Arena::UnitDrag);
}

void Kelmir_Arena::OnFirstFrame()
{
    GameManager::Play_BGM();
    Run(Begin(), Alive);
}

Task<> Kelmir_Arena::Begin()
{
    co_await NextFrame();
    Create_Tiles();
    co_await Ready();
}

void Kelmir_Arena::Create_Tiles()
{
    for (const ArenaGround* ground : object->AllBelow<ArenaGround>(true)) // that of the other side is switched off
        TileManager::instance->LayTiles(ground->GetTiles());
    TileManager::instance->ShowGrid(true);
}

// ---- Preparing

Task<> Kelmir_Arena::Ready()
{
    MapManager::Prepare();
    co_await NextFrame();
    ClearField();
    Load_My_Units(kSlot);
    TileManager::instance->ShowGrid(true);
    if (Side() == ArenaType::Attack)
        co_await Load_Enemy_Units();
    ShowButtons(true);
}

// Each fight begins like the first one, whatever the last one has left: its rival, helpers that somebody called, what
// heroes have gained and dropped, ice on the ground.
void Kelmir_Arena::ClearField()
{
    UnitManager::RemoveAllUnitCards(kPlayer);
    for (BattleEntity* left : UnitManager::GetUnits(kPlayer))
        left->Dead();
    DismissRival();
    StatManager::Restore();
    BuffIcons::Clear();
    MapObjManager::HideAll();
    ProjectTileManager::HideAll();
}

void Kelmir_Arena::Load_My_Units(size_t idx)
{
    OutGameData& loadout = GameManager::outData();
    std::ranges::sort(loadout.l_units, {}, [](const UnitData::Unit& unit) {
        return std::pair(UnitHelper::GetUnitInGrade(unit.t), -static_cast<int>(unit.t));
    });
    const ArenaData& lineUp = Side() == ArenaType::Attack ? loadout.l_atk.at(idx) : loadout.l_def.at(idx);
    UnitManager::FieldHero(Side() == ArenaType::Attack ? vHero_Atk : vHero_Def);
    for (const UnitData::Unit& unit : loadout.l_units)
        for (int cards = UnitHelper::GetArenaCards(unit.l); cards > 0; --cards)
            UnitManager::AddMyUnitCard(unit.t);
    ArenaLineUp::Place(kPlayer, lineUp);
    for (const ArenaData::Unit& unit : lineUp.l_units)
        if (UnitHelper::GetUnitSort(unit.t) == UnitSort::Hero) // the player may have chosen another hero since
            UnitManager::GetHero()->SetPos(ArenaLineUp::PlaceOf(unit));
    SetText();
}

void Kelmir_Arena::ShowButtons(bool show)
{
    const bool isAttack = Side() == ArenaType::Attack;
    oSave->SetActive(show);
    oNext->SetActive(show && isAttack);
    oLeave->SetActive(show && !isAttack); // after a fight its result has the way out
    oBattle->SetActive(show && isAttack && !_currentUserId.empty());
    oHelp->SetActive(show);
    if (show) {
        SetText();
        ShowScore();
    }
}

int Kelmir_Arena::CalculatePoint() const
{
    return ArenaLineUp::GetPoints();
}

bool Kelmir_Arena::CheckIsScoreMax() const
{
    const bool isWithin = CalculatePoint() <= UnitHelper::ARENA_POINT_MAX;
    if (!isWithin)
        Toast("Str_Save_ScoreMax");
    return isWithin;
}

bool Kelmir_Arena::IsPrepared() const
{
    return oBattle->ActiveSelf();
}

void Kelmir_Arena::SetText()
{
    const int points = CalculatePoint();
    tPoint->text = Format(points > UnitHelper::ARENA_POINT_MAX ? "<color=red>{0}</color>/{1}" : "{0}/{1}", points,
                          UnitHelper::ARENA_POINT_MAX);
    tHelp->text = Lan::Get(oTrash->ActiveSelf()           ? "Str_Arena_HelpDrag"
                           : Side() == ArenaType::Defense ? "Str_Arena_HelpDefense"
                           : _currentUserId.empty()       ? "Str_Arena_Nobody"
                                                          : "Str_Arena_HelpAttack");
}

void Kelmir_Arena::ShowScore()
{
    EventManager::Invoke_Event(UEventType::WaveText,
                               _currentUserId.empty() ? Lan::Get("Map_Arena") : service->NameOf(_currentUserId));
    EventManager::Invoke_Event(UEventType::InGameTimerText, Format(Lan::Get("Str_Arena_Score"), service->GetScore()));
}

void Kelmir_Arena::OnClick_Save()
{
    UnitDragger::Drop(); // another finger may still be dragging a unit
    if (CheckIsScoreMax())
        Run(Save(), Alive);
}

Task<> Kelmir_Arena::Save()
{
    const ArenaType side = Side();
    const ArenaData lineUp = ArenaLineUp::Read(*UnitManager::GetHero());
    GameManager::outData().SetArenaData(lineUp, side, kSlot);
    const bool isSaved = co_await service->Save(lineUp, side);
    if (isSaved)
        Toast("Str_Save_Success");
    else
        ShopHelper::NetworkError();
}

// ---- Opponents

Task<> Kelmir_Arena::Load_Enemy_Units()
{
    const auto users = co_await service->FindOpponents();
    if (users)
        for (const std::string& user : FoughtLast(*users))
            AddOnce(_listUsers, user);
    co_await PlaceFirst();
}

Task<bool> Kelmir_Arena::PlaceFirst()
{
    while (!_listUsers.empty()) {
        const std::string user = _listUsers.front();
        const bool isPlaced = co_await SettingEnemy(user);
        if (isPlaced)
            co_return true;
        std::erase(_listUsers, user);
    }
    co_return false;
}

Task<bool> Kelmir_Arena::SettingEnemy(std::string userId)
{
    DismissRival();
    const std::optional<ArenaData> lineUp = co_await service->GetDefence(userId);
    if (!lineUp)
        co_return false;
    ArenaLineUp::PlaceOpponent(*lineUp);
    _currentUserId = userId;
    co_return true;
}

void Kelmir_Arena::DismissRival()
{
    UnitManager::KillAllEnemy();
    UnitManager::RemoveAllUnitCards(kEnemy); // with the wrecks among them
    UnitManager::ForgetHeroes();
    _currentUserId.clear();
}

void Kelmir_Arena::OnClick_Next()
{
    Run(Next(), Alive);
}

Task<> Kelmir_Arena::Next()
{
    ShowButtons(false);
    std::erase(_listUsers, _currentUserId);
    const bool isPlaced = co_await PlaceFirst();
    if (!isPlaced) // no opponent is left: once more from the beginning
        co_await Load_Enemy_Units();
    ShowButtons(true);
}

// ---- The fight

void Kelmir_Arena::OnClick_Battle()
{
    UnitDragger::Drop(); // another finger may still be dragging a unit
    if (IsPrepared() && CheckIsScoreMax())
        BeginWhenSure([this] { Run(Battle(), Alive); });
}

Task<> Kelmir_Arena::Battle()
{
    ShowButtons(false);
    MapManager::StandStill();
    for (;;) {
        const bool isPaid = co_await service->ChangeScore(kEntry);
        if (isPaid)
            break;
        co_await Delay(kAfterFight, Clock::Real);
        const bool again = co_await AskToRetry();
        if (!again) {
            MapManager::Prepare();
            ShowButtons(true);
            co_return;
        }
    }
    // The next fight begins with the same line-up, also when the player has not saved it.
    GameManager::outData().SetArenaData(ArenaLineUp::Read(*UnitManager::GetHero()), ArenaType::Attack, kSlot);
    LocalSaving::GetEtc().AddArenaUser(_currentUserId, ServerClock::Now());
    ShowScore();
    SoundHorn();
}

void Kelmir_Arena::Fight()
{
    helpless = {};
    fightBegan = Time::SceneTime();
    secondsLeft = 0;
    StatManager::Keep();
    MapManager::Fight();
}

void Kelmir_Arena::OnFrame()
{
    if (!MapManager::battle())
        return;
    if (HasGivenUp(kEnemy))
        EndFight(true);
    else if (HasGivenUp(kPlayer))
        EndFight(false);
    else
        AwaitBlows();
}

// A side has lost when only fighters are left that nobody can attack, such as wrecks: they would never fall.
bool Kelmir_Arena::HasGivenUp(Team team)
{
    constexpr float kGivesUp = 2; // longer than anybody is out of reach while he arrives or leaps
    float& since = helpless.at(static_cast<size_t>(team));
    const bool isHelpless = std::ranges::all_of(UnitManager::GetUnits(team), &BattleEntity::IsHelpless);
    since = isHelpless ? since + Time::Delta() : 0;
    return since > kGivesUp;
}

// Some fighters never meet, such as totems. If nobody is hurt for a while, the attacker has lost, after a countdown
// that the player sees.
void Kelmir_Arena::AwaitBlows()
{
    constexpr double kPatience = 12;
    constexpr int kShown = 5;
    const double quiet = Time::SceneTime() - std::max(fightBegan, StatisticsManager::GetLastBlow());
    const int left = static_cast<int>(std::ceil(kPatience - quiet));
    if (left <= 0) {
        ShowScore();
        EndFight(false);
        return;
    }
    const int shown = left <= kShown ? left : 0;
    if (std::exchange(secondsLeft, shown) == shown)
        return;
    if (shown > 0)
        EventManager::Invoke_Event(UEventType::InGameTimerText, Format(Lan::Get("Str_Arena_Quiet"), shown));
    else
        ShowScore();
}

void Kelmir_Arena::EndFight(bool isWon)
{
    MapManager::StandStill();
    Sound_Manager::Stop_Sound(Sound_Type::Bgm);
    Sound_Manager::Play_Sound(isWon ? "Win" : "Defeat");
    Run(AfterFight(isWon), Alive);
    Fought.Raise(isWon);
}

Task<> Kelmir_Arena::AfterFight(bool isWon)
{
    const std::string rival = service->NameOf(_currentUserId);
    const int scoreBefore = service->GetScore();
    const auto moment = Delay(kAfterFight);
    std::erase(_listUsers, _currentUserId);
    for (bool isOpen = isWon; isOpen;) { // at once: he may leave before the result is shown
        const bool isPaid = co_await service->ChangeScore(kPrize);
        if (isPaid)
            break;
        isOpen = co_await AskToRetry();
    }
    co_await moment;
    ShowResult(isWon, rival, scoreBefore);
    co_await Ready(); // behind the result
}

void Kelmir_Arena::ShowResult(bool isWon, const std::string& rival, int scoreBefore)
{
    winOrLose->Set(isWon);
    tRival->text = Format(Lan::Get("Str_Arena_Versus"), rival);
    const int score = service->GetScore(), won = score - scoreBefore;
    tScore->text =
        Format(Lan::Get("Str_Arena_Score"), score) + (won > 0 ? Format("  <color=#8CE36B>+{0}</color>", won) : "");
    oResult->SetActive(true);
}

void Kelmir_Arena::OnClick_Okay()
{
    oResult->SetActive(false);
    GameManager::Play_BGM();
}

void Kelmir_Arena::OnClick_Leave()
{
    GameManager::GameEnd(EndResult::UserExit);
}

// ---- What happens on the field

// A hero is gone at the blow, others a moment later: if all his enemies are falling, they were beaten before him.
void Kelmir_Arena::UnitReturned(const BattleEntity* fallen)
{
    if (!MapManager::battle() || !fallen || !UnitManager::GetUnits(fallen->team).empty())
        return;
    const UnitManager::Fighters left = UnitManager::GetUnits(BattleHelper::GetOtherTeam(fallen->team));
    const bool isStanding = std::ranges::any_of(left, [](const auto* other) { return other->GetHp() > 0; });
    if (fallen->GetSort() != UnitSort::Hero || left.empty() || isStanding)
        EndFight(fallen->team != kPlayer);
}

void Kelmir_Arena::UnitDrag(bool begins)
{
    oTrash->SetActive(begins);
    SetText();
}
