/*
 * Shows the two lists of a guild's people and carries out what its leaders decide about them. Each
 * change of the guild reaches Popup_GuildWon::UpdateUi, which starts a Load; that fetches both
 * lists and passes them to Show, which fills the rows. A row keeps a copy of its person, from
 * which an applicant's buttons call Answer and a member's button opens Popup_GuildMemberProfile.
 * There, Ask puts the question and Do sends the request, then closes the profile. What members'
 * games have reported comes separately from GuildCache, by nickname, and may be absent.
 */
#include "lobby/guilds/popup_guild_won.h"

#include "core/assets/atlas_loader.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/text/markup.h"
#include "lobby/guilds/guild_leaving.h"
#include "lobby/guilds/guild_role.h"
#include "rules/guild/guild_rules.h"
#include "rules/heroes/hero_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/guilds.h"

const AtStart popupGuildWon{
    [] { Types::Add<Popup_GuildMemberProfile, Popup_GuildWon, UiGuildApplicantElement, UiGuildMemberElement>(); }};

namespace {

// `activity` is what the member's own game has reported, null if it never did.
void ShowHero(Image& image, const GuildMemberActivity* activity)
{
    // Switched off without activity, so that a row used before for another member doesn't keep his
    // hero.
    image.SetEnabled(activity);
    if (activity)
        image.sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroLobbyIcon(static_cast<UnitType>(activity->hero), 0));
}

GuildMemberInfo Example(const char* nickname)
{
    GuildMemberInfo member;
    member.nickname = nickname;
    member.totalGoods1Amount = 1250;
    member.totalGoods2Amount = 80;
    return member;
}

// The id is taken by value, so the coroutine owns it: the row it came from may be given to another
// applicant during the wait.
Task<> Answer(bool approve, std::string applicantInDate)
{
    const GuildInfo* guild = GuildCache::Get();
    // Only an approval needs a free place: at 30 of 30 it ends here with a toast and no request,
    // while a rejection still goes out. Without a cached guild the test is skipped.
    if (approve && guild && guild->memberCount >= guild->maxMemberCount) {
        Toast("Str_GuildMemberFull");
        co_return;
    }
    const ApiCallBack done = co_await Waiting(API::ApproveApply(approve, applicantInDate));
    if (!API::TellFailure(done))
        Toast(approve ? "Str_GuildApproveSuccess" : "Str_GuildRejectSuccess");
}

} // namespace

// ---- Members

void UiGuildMemberElement::Describe(TypeBuilder<UiGuildMemberElement>& type)
{
    FIELDS(type, tNickname, tLevel, tLastLogin, tGoods, leader, imgHero, imgFlag);
    OPERATIONS(type, OnClick_Profile);
}

void UiGuildMemberElement::SetMember(const GuildMemberInfo& member)
{
    // Kept for OnClick_Profile, which hands it on, so the profile opens with what the last load
    // brought.
    memberInfo = member;
    tNickname->text = member.nickname;
    tLastLogin->text = member.GetLastLoginText();
    tGoods->text = Format("{0:N0}", member.totalGoods1Amount);
    leader->SetActive(member.position == "master");

    // Null when nothing has been reported under this nickname: then hero and flag are hidden and
    // the level is a dash.
    const GuildMemberActivity* activity = GuildCache::GetMemberActivity(member.nickname);
    ShowHero(*imgHero, activity);
    imgFlag->object->SetActive(activity);
    if (activity)
        imgFlag->sprite = AtlasLoader::GetCountryResource(static_cast<SystemLanguage>(activity->lan));
    tLevel->text = activity ? MainUiHelper::GetLvString(activity->lv, 70) : "-";
}

void UiGuildMemberElement::OnClick_Profile()
{
    PopUpManager::ShowPopUp<Popup_GuildMemberProfile>()->SetMember(memberInfo);
}

// ---- Applicants

void UiGuildApplicantElement::Describe(TypeBuilder<UiGuildApplicantElement>& type)
{
    FIELDS(type, tNickname);
    OPERATIONS(type, OnClick_Approve, OnClick_Reject);
}

void UiGuildApplicantElement::SetApplicant(const GuildMemberInfo& applicant)
{
    // The buttons send the inDate of this copy, so it must change together with the name shown.
    memberInfo = applicant;
    tNickname->text = applicant.nickname;
}

void UiGuildApplicantElement::OnClick_Approve()
{
    Answer(true, memberInfo.inDate);
}

void UiGuildApplicantElement::OnClick_Reject()
{
    Answer(false, memberInfo.inDate);
}

// ---- The popup

void Popup_GuildWon::Describe(TypeBuilder<Popup_GuildWon>& type)
{
    FIELDS(type, listElements, listApplicants, tMemberCount, btManage);
    OPERATIONS(type, OnClick_Info, OnClick_LeaveGuild);
}

void Popup_GuildWon::OnShown()
{
    // Has to come before the base's part: it removes the rows of an earlier opening, and Load,
    // finding the first row inactive, then puts up a wait.
    Show({}, {});
    GuildPopup::OnShown();
}

void Popup_GuildWon::UpdateUi(const GuildInfo& guild)
{
    btManage->SetActive(GuildRole::IsMaster());
    tMemberCount->text = Format(Lan::Get("Str_GuildMemberCount"), guild.memberCount, guild.maxMemberCount);
    Run(Load());
}

Task<> Popup_GuildWon::Load()
{
    // Loads can overlap when the guild changes again during one. If load 1 is still waiting when
    // load 2 starts, loads is 2, and the answer to load 1 is dropped below.
    const int load = ++loads;
    std::optional<std::vector<GuildMemberInfo>> members, applicants;
    { // both before either is shown, or rows would move under the player's finger
        // Who is waiting has changed the guild himself: he goes on waiting until the rows are as he has made them. What
        // others change comes while he goes on with what he sees.
        std::optional<NetworkWait> wait;
        // Lasts to the end of the block. Nothing is awaited between there and Show, so the rows
        // are filled directly after it. The list needs at least one row for front().
        if (!listElements.front()->object->ActiveSelf() || PopUpManager::IsPopupShowing(PopUpState::Popup_Network))
            wait.emplace();
        const auto asked = API::GetGuildMemberList(GuildCache::Get()->inDate);
        // Stays without a value for other members, who then get an empty list of applicants.
        if (GuildRole::IsMasterOrVice())
            applicants = co_await API::GetApplyList();
        members = co_await asked;
    }
    // Before the test for failure, so that an outdated load that failed can't close the popup.
    if (load != loads)
        co_return;
    // The popup is of no use without members, but a missing list of applicants only leaves its
    // rows empty.
    if (!members) {
        HideUI();
        co_return;
    }
    Show(*members, applicants.value_or(std::vector<GuildMemberInfo>()));
}

void Popup_GuildWon::Show(const std::vector<GuildMemberInfo>& members, const std::vector<GuildMemberInfo>& applicants)
{
    ShowRows(listElements, members, &UiGuildMemberElement::SetMember);
    ShowRows(listApplicants, applicants, &UiGuildApplicantElement::SetApplicant);
}

void Popup_GuildWon::ShowExample()
{
    ++loads; // so that a late answer doesn't replace the example
    Show({Example("Robin"), Example("Marian")}, {Example("Tuck")});
}

void Popup_GuildWon::OnClick_Info()
{
    const std::string text = Format(Lan::Get("Str_GuildMasterTransferInfo"), GuildRules::kAwayDays);
    PopUpManager::ShowPopUp<Popup_Info>()->SetUi(Lan::Get("Str_Guild"), "", {text}, true);
}

void Popup_GuildWon::OnClick_LeaveGuild()
{
    GuildLeaving::Leave();
}

// ---- One member

void Popup_GuildMemberProfile::Describe(TypeBuilder<Popup_GuildMemberProfile>& type)
{
    FIELDS(type, tNickname, tLastLogin, tAttendCount, tGoods, tGoods2, imgHero, btKick, btTransferMaster);
    OPERATIONS(type, OnClick_Kick, OnClick_TransferMaster);
}

void Popup_GuildMemberProfile::SetMember(const GuildMemberInfo& member)
{
    // UpdateUi passes memberInfo itself, so this may be an assignment to itself, which changes
    // nothing. The activity and the player's role are read anew each time.
    memberInfo = member;
    const GuildMemberActivity* activity = GuildCache::GetMemberActivity(member.nickname);
    tNickname->text = member.nickname;
    tLastLogin->text = member.GetLastLoginText();
    tAttendCount->text = Format(Lan::Get("Str_GuildDailyCheckValue"), activity ? activity->att : 0);
    tGoods->text = Format("{0:N0}", member.totalGoods1Amount);
    tGoods2->text = Format("{0:N0}", member.totalGoods2Amount);
    ShowHero(*imgHero, activity);
    // Only the master gets the two buttons, and not on his own profile; his deputies don't get
    // them.
    const bool isLed = GuildRole::IsMaster() && member.gamerIndate != Orvane::Account->Indate;
    btKick->SetActive(isLed);
    btTransferMaster->SetActive(isLed);
}

void Popup_GuildMemberProfile::ShowExample()
{
    SetMember(Example("Robin"));
}

void Popup_GuildMemberProfile::OnClick_Kick()
{
    Ask("Str_GuildKickConfirm", API::KickMember, "Str_GuildKickSuccess");
}

void Popup_GuildMemberProfile::OnClick_TransferMaster()
{
    Ask("Str_GuildTransferMasterConfirm", API::TransferGuildMaster, "Str_GuildTransferMasterSuccess");
}

void Popup_GuildMemberProfile::Ask(const char* question, Call call, const char* done)
{
    // The nickname is the player's own text, so markup in it is escaped and shown as typed. The
    // answer may come when this popup is gone, and it uses `this`, hence IfAlive.
    Popup_Common::Ask(Format(Lan::Get(question), EscapeMarkup(memberInfo.nickname)),
                      IfAlive(this, [this, call, done] { Run(Do(call, done), Alive); }));
}

Task<> Popup_GuildMemberProfile::Do(Call call, const char* done)
{
    // `call` is the API function that OnClick_Kick or OnClick_TransferMaster chose; both take the
    // member's gamerIndate.
    const ApiCallBack reply = co_await Waiting(call(memberInfo.gamerIndate));
    if (!API::TellFailure(reply))
        Toast(done);
    HideUI(); // also after a refusal: what it shows of the member is outdated then
}
