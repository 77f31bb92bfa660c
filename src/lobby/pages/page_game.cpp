/*
 * Fills the page from which battles start and opens what its buttons lead to. UpdateUi reads the
 * saved data anew for the stage, the side buttons, the tickets and the guide quest; the tickets
 * are also redrawn on each frame. While a tutorial map is pending, the page shows that lesson in
 * place of the stage, and until the tutorial is finished the start button leads to its popup.
 * Jumps from elsewhere reach ShowPage as a number that picks a tab of the modes or a popup.
 */
#include "lobby/pages/page_game.h"

#include "core/assets/atlas_loader.h"
#include "core/assets/portraits.h"
#include "core/config/remote_config.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/events/ui_event_tap.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/page_manager.h"
#include "lobby/frame/unlocks.h"
#include "lobby/friends/friend_home.h"
#include "lobby/heroes/popup_hero_info.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/modes/level_panels.h"
#include "lobby/modes/popup_dungeon.h"
#include "lobby/modes/ui_dungeon_normal.h"
#include "lobby/offers/offer_popups.h"
#include "lobby/quests/ui_guide_quest.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/guild/guild_cache.h"

const AtStart pageGame{[] {
    Types::Add<Page_Game>();
    Lobby::CheckTickers.Add(Page_Game::CheckTicker);
}};

namespace {

constexpr int WeeklyRankUnlockAccountLevel = 40;
constexpr int FriendsUnlockPlayCount = 16; // this and the next one count battles
constexpr int kHeroPassFrom = 15;

// Condition for the button of the hero passes, besides the number of battles.
bool HasLegend()
{
    return std::ranges::any_of(HeroHelper::GetGradeHeroes(HeroGrade::Legend),
                               [](UnitType hero) { return HeroData::info().IsHero(hero); });
}

} // namespace

void Page_Game::Describe(TypeBuilder<Page_Game>& type)
{
    FIELDS(type, tStage, tName, tEnterCost, tTicket, tTicketTime, hero, around, btStart, btModes, modeReward, way,
           monsters, _uiGuideQuest, oUiEventTap, oSeasonPass, oInviteFriend, oEvent, oBtnAttendance, oBtnFirstPurchase,
           oBtnGuild, oBtnEventShop, oBtnEventPass, oBtnHeroPass, oBtnEventApology, oBtnQuest, oBtnFriends);
    OPERATIONS(type, OnClick_Start, OnClick_GameStart, OnClick_Hero, OnClick_Event, OnClick_Guild, OnClick_Friends,
               OnClick_EventShop2);
}

void Page_Game::OnCreated()
{
    sort = 2;
    // The choice of events starts closed, so GoBack has nothing to close until it is shown.
    oUiEventTap->Hide();
    EventManager::Add_Event(UEventType::ShowPopup, this, &Page_Game::OnPopup);
}

// Numbers 201 to 205 open the modes at tab 0 to 4, so 203 picks tab 2; 211 to 214 each open one
// popup or the board. With other numbers the page is shown and nothing more.
void Page_Game::ShowPage(int newSort, float scrollPosition)
{
    constexpr int kFirstMode = 201, kLastMode = 205;
    LobbyPage::ShowPage(newSort, scrollPosition);
    if (QuestData::info().p >= FriendsUnlockPlayCount)
        FriendHome::Load(); // for the badges
    if (newSort >= kFirstMode && newSort <= kLastMode) {
        // GameStart may have opened the tutorial in place of the modes. The cast then gives null
        // and no tab is picked.
        if (auto* modes = dynamic_cast<Popup_Dungeon*>(GameStart()))
            modes->OnClickSort(newSort - kFirstMode);
    } else if (newSort == 211)
        PopUpManager::ShowPopUp(PopUpState::Popup_Account);
    else if (newSort == 212)
        PopUpManager::ShowPopUp(PopUpState::Popup_InviteFriend);
    else if (newSort == 213)
        oUiEventTap->OnClick_Board();
    else if (newSort == 214)
        PopUpManager::ShowPopUp(PopUpState::Popup_SelectHero);
}

void Page_Game::OnPopup()
{
    FirstLook::Begin(*btStart, FirstLook::kToRead); // it lies beneath buttons of popups that close, and costs tickets
}

bool Page_Game::GoBack()
{
    // Has to be read before Hide, or the answer would be that nothing was open.
    const bool isOpen = oUiEventTap->object->ActiveSelf();
    oUiEventTap->Hide();
    return isOpen;
}

// Returns the popup it opened, so that ShowPage can go on to choose a tab in it.
UIPopUp* Page_Game::GameStart()
{
    return PopUpManager::ShowPopUp(!BattleEntry::IsTutorialFinished() ? PopUpState::Popup_Tutorial
                                                                      : PopUpState::Popup_Dungeon);
}

// Skips the choice of modes that OnClick_GameStart offers: once the tutorial is finished, it goes
// straight into the default stage, the one ShowStage displays when no lesson is left.
void Page_Game::OnClick_Start()
{
    if (!BattleEntry::IsTutorialFinished())
        GameStart();
    else
        BattleEntry::Start(BattleEntry::DefaultStageMap(), 0);
}

// ---- What the page shows

void Page_Game::UpdateUi()
{
    ShowStage();
    ShowFeatures();
    ShowTickets();
    _uiGuideQuest->UpdateUi();
}

// Everything here hangs on the lesson: 0 means that no tutorial map is pending, any other value is
// the id of the map to show instead of the default stage.
void Page_Game::ShowStage()
{
    const int lesson = BattleEntry::NextTutorialMap();
    btModes->SetActive(lesson == 0); // nothing to choose from yet
    // Keeps its local place under the new parent, so it sits at the same offset on whichever
    // button leads on.
    way->SetParent(lesson == 0 ? btModes.Get() : btStart.Get(), Object::Keep::LocalPlace);
    const MapHelper::Data& map = MapHelper::GetData(lesson == 0 ? BattleEntry::DefaultStageMap() : lesson);
    if (lesson == 0) {
        tStage->text = Format(Lan::Get("Str_Stage"), map.Stage);
    } else {
        const std::vector<int> lessons = MapHelper::GetTutorialMapIds();
        // The position in the list, counted from 1: the third of five lessons gives 3 and 5. The
        // lesson has to be in that list, or the number would exceed the count.
        tStage->text = Format(Lan::Get("Str_Lesson"), std::ranges::find(lessons, lesson) - lessons.begin() + 1,
                              static_cast<int>(lessons.size()));
    }
    // One badge for two sources: a stage map with a reward, where 0 means none, or a strategy
    // dungeon won and not yet paid out.
    modeReward->SetActive(UiDungeon_Normal::StageMapWithReward() != 0 || UiDungeon_Strategy::WonAndUnpaid());
    tName->text = MapHelper::GetName(map.id);
    ShowLand(map.Concept);
    tEnterCost->text = std::to_string(BattleEntry::GetTicket(map.id));

    // Without a preset the page falls back to the first hero, skin 0 and the basic weapon. The
    // basic weapon also stands in when the preset's first item isn't found. A preset must have at
    // least one item slot, as front() is read unchecked.
    const UserEquipped::Preset* preset = LocalSaving::GetEquipped().FindPreset();
    const UnitType own = preset ? preset->heroType : HeroHelper::First_Hero;
    SpriteName picture = HeroHelper::GetHeroLobbyIcon(own, preset ? preset->GetSkinID(own) : 0);
    const ItemData::Item* weapon = preset ? ItemData::info().GetItem(preset->items.front()) : nullptr;
    // The picture depends on the weapon too, so its name is settled only after the weapon's prefab
    // is known.
    picture.name =
        Portraits::Armed(picture.name, ItemHelper::GetPrefabPath(weapon ? weapon->t : ItemType::Weapon_Basic));
    hero->sprite = AtlasLoader::GetSprite(picture);

    // Lists each enemy once, in order of first appearance, and leaves out empty slots: A, None, B,
    // A becomes A, B.
    std::vector<UnitType> enemies;
    for (const UnitType enemy : map.monsters)
        if (enemy != UnitType::None && !Contains(enemies, enemy))
            enemies.push_back(enemy);
    ShowRows(monsters, enemies, [](UiSimple& cell, UnitType enemy) {
        cell.SetSprite(AtlasLoader::GetSprite(UnitHelper::GetIcon(enemy)));
    });
}

void Page_Game::ShowLand(int newLook)
{
    // Stores the new look and compares the old one, so that UpdateUi can run often without
    // building the same scenery again. The name below already uses the new value: look 3 loads
    // Scenery_3.
    if (std::exchange(look, newLook) == newLook)
        return;
    Destroy(land.Get());
    land = Instantiate(Format("Scenery_{0}", look), around.Get());
}

// Decides anew on each call which side buttons are visible, so a button also disappears when its
// offer ends.
void Page_Game::ShowFeatures()
{
    const DateTime now = ServerClock::Now();
    const int played = QuestData::info().p;
    oSeasonPass->SetActive(Unlocks::IsOpen(TutoType::SeasonPass));
    oInviteFriend->SetActive(Unlocks::IsOpen(TutoType::InviteFriend));
    oBtnAttendance->SetActive(Unlocks::IsOpen(TutoType::Lobby_Attendance));
    // Stays until the count of first purchase gifts reaches kGifts.
    oBtnFirstPurchase->SetActive(Unlocks::IsOpen(TutoType::First_Purchase) &&
                                 CostData::info().GetEtc(EtcType::FirstPurchase) < Popup_FirstBuy::kGifts);
    oBtnEventShop->SetActive(HeroData::info().GetAccountLv() >= WeeklyRankUnlockAccountLevel);
    // Being unlocked isn't enough: the pass must still be running and the remote switch must be
    // on.
    oBtnEventPass->SetActive(Unlocks::IsOpen(TutoType::EventPass) && !QuestHelper::IsPassEnd(now) &&
                             RemoteConfig::b_eventPass());
    oBtnEventApology->SetActive(Unlocks::IsApologyOpen(now));
    oBtnHeroPass->SetActive(played >= kHeroPassFrom && HasLegend());
    oBtnQuest->SetActive(Unlocks::IsOpen(TutoType::Lobby_Quest));
    oBtnFriends->SetActive(played >= FriendsUnlockPlayCount);
    oBtnGuild->SetActive(Unlocks::IsOpen(PageType::Guild) && GuildCache::IsOutside());
    oEvent->SetActive(Unlocks::IsOpen(TutoType::Event_1) && UiEventTap::IsAny());

    // These come after the buttons are switched, because SetDaysLeft passes over inactive ones.
    SetDaysLeft(oSeasonPass.Get(), MainUiHelper::GetEndOfMonthMidnight(now) - now);
    SetDaysLeft(oBtnEventPass.Get(), QuestHelper::GetEnd(QuestHelper::End::Pass) - now);
    SetDaysLeft(oBtnEventApology.Get(), QuestHelper::GetEnd(QuestHelper::End::Apology) - now);
}

// Below one day it shows hours, up to three days it shows days, both rounded up, and beyond that
// the label is emptied. So 5.2 hours read as 6, 2.1 days as 3, and 4 days show nothing. Time
// already past still reads as 1 hour.
void Page_Game::SetDaysLeft(Object* btn, TimeSpan left)
{
    constexpr double kUrgentDays = 3;
    Label* label = btn && btn->ActiveSelf() ? btn->GetBelow<Label>() : nullptr;
    // A null or inactive button, or one without a label, is left as it is.
    if (!label)
        return;
    const auto roundedUp = [](double time) { return static_cast<int>(std::ceil(time)); };
    if (left.TotalDays() < 1)
        label->text = Format(Lan::Get("Str_HoursLeft"), std::max(roundedUp(left.TotalHours()), 1));
    else if (left.TotalDays() <= kUrgentDays)
        label->text = Format(Lan::Get("Str_DaysLeft"), roundedUp(left.TotalDays()));
    else
        label->text.clear();
}

// Called on each frame, so the countdown runs and returning tickets appear without a call of
// UpdateUi.
void Page_Game::ShowTickets()
{
    const DateTime now = ServerClock::Now();
    const int tickets = CostData::info().GetTicket(now);
    tTicket->text = Format("{0}/{1}", tickets, ShopHelper::TICKET_FULL);
    // The next ticket is due one interval after the adjusted time. With an interval of, say, 10
    // minutes, an adjusted time of 12:00 and a clock at 12:04, 360 seconds are left.
    const DateTime next = CostData::info()
                              .GetAdjustedTime(now, TimerType::Ticket, ShopHelper::TICKET_Min)
                              .AddMinutes(ShopHelper::TICKET_Min);
    // With full tickets none is on its way, so the countdown is blank.
    tTicketTime->text =
        tickets < ShopHelper::TICKET_FULL ? MainUiHelper::GetTimeString((next - now).TotalSeconds()) : "";
}

// ---- Buttons

void Page_Game::OnClick_Hero()
{
    const UnitType own = PageManager::heroType();
    PopUpManager::ShowPopUp<Popup_HeroInfo>()->SetUnit(own, HeroData::info().GetHero(own));
}

void Page_Game::OnClick_Event()
{
    oUiEventTap->Show();
}

void Page_Game::OnClick_Guild()
{
    // The remote switch is asked at the click and not in ShowFeatures, so while guilds are
    // switched off the button can stay in view and answers with a notice.
    if (RemoteConfig::Guild())
        PopUpManager::ShowPopUp(PopUpState::Popup_GuildJoin);
    else
        Toast("Warning_Fix");
}

void Page_Game::OnClick_Friends()
{
    // The same threshold shows the button and lets ShowPage load the friends, so the three change
    // together through the constant.
    if (QuestData::info().p >= FriendsUnlockPlayCount)
        PopUpManager::ShowPopUp(PopUpState::Popup_Friend);
}

void Page_Game::OnClick_EventShop2()
{
    using WeeklyRank = QuestData::WeeklyRank;
    const DateTime now = ServerClock::Now();
    if (WeeklyRank::IsOpen(now)) {
        PopUpManager::ShowPopUp(PopUpState::Popup_CostRanking);
        return;
    }
    const DateTime open = WeeklyRank::OpenDate;
    const std::string day = Format("{0}/{1}/{2}", open.Year(), open.Month(), open.Day());
    // The ranking isn't open at this point. Before the opening date the player learns the day;
    // after it the cause must be another, so the text for a blocked ranking is used.
    Popup_Common::Tell(now < open ? Format(Lan::Get("Str_WeeklyRank_NotOpen"), day)
                                  : Lan::Get("Str_WeeklyRank_Blocked"));
}
