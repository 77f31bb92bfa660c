/*
 * Shows the player's account and carries out the changes he asks for there. Button handlers check
 * and ask first, then start a coroutine that waits for the service. Link, Logout and DeleteAccount
 * use no member of the popup and finish through BeginAnew when they succeed; ChangeNick and
 * ChangeCountry return to the popup and therefore check that it still exists before they call
 * UpdateUi. The count of past name changes decides whether the price is shown and whether the name
 * field pulses.
 */
#include "lobby/account/popup_account.h"

#include "core/assets/atlas_loader.h"
#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "core/platform/links.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/sdk/identity_sdk.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/fit_panel.h"
#include "engine/device/clipboard.h"
#include "engine/text/markup.h"
#include "engine/text/strings.h"
#include "lobby/account/country_pickers.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"
#include "rules/shared/errors.h"
#include "rules/text/lan.h"
#include "session/account/sign_in.h"
#include "session/api/event_actions.h"
#include "session/api/shop_actions.h"

const AtStart popupAccount{[] { Types::Add<Popup_Account>(); }};

namespace {

constexpr int kRenamePrice = 100; // diamonds, from the second change on

// The first change is free, so a count of 0 means that the free one is still to be had.
bool WasRenamed()
{
    return CostData::info().GetEtc(EtcType::NickChange) > 0;
}

void Ask(std::string_view key, std::function<void()> yes)
{
    Popup_Common::Ask(Lan::Get(key), std::move(yes));
}

void BeginAnew()
{
    // The local data is reset before the scene changes, so that the title starts after the reset.
    LocalSaving::SetNull();
    SceneManager::ChangeScene_Sync(eSceneType::Title);
}

} // namespace

void Popup_Account::Describe(TypeBuilder<Popup_Account>& type)
{
    // Written out because the template calls the field "nick", while FIELDS would take the
    // member's own name.
    type.Field("nick", &Popup_Account::_nick);
    FIELDS(type, tAccountLv, tUID, oNeedDia, oGoogleLogin, oAppleLogin, oLogout, btMail, flag, panel, rows);
    OPERATIONS(type, OnClick_ChangeCountry, AccountSocialChange, AccountSocialChangeIOS, OnClick_Logout,
               OnClick_CopyUID, OnClick_ChangeNick, OnClick_DeleteAccount, OnClick_Tip, OpenEmailClient);
}

void Popup_Account::OnCreated()
{
    if (!WasRenamed())
        _nickScaleTween = Tween::Scale(_nick->object->Parent(), 1.08f, 0.5f).Yoyo(-1).Ease(Ease::InOutSine).RealTime();
}

void Popup_Account::StopPulse()
{
    // The tween goes first, or it could overwrite the scale set below. Killing it may leave the
    // parent anywhere between 1 and 1.08, hence the reset.
    _nickScaleTween.Kill();
    _nick->object->Parent()->SetLocalScale(1);
}

void Popup_Account::UpdateUi()
{
    using enum Account::AccountType;
    const ServerData& save = ServerData::Current();
    const Account::AccountType type = Account::SavedAccountType();
    tAccountLv->text = Format(Lan::Get("Str_Lv"), save.HeroData.GetAccountLv()) + " / 10000";
    tUID->text = Format(Lan::Get("Str_UID"), Orvane::Nickname());
    oNeedDia->SetActive(WasRenamed());
    // A guest is offered the two ways to link, a Google or Apple account the way out. Another type
    // of account gets none of these buttons.
    oGoogleLogin->SetActive(type == Guest);
    oAppleLogin->SetActive(type == Guest);
    oLogout->SetActive(type == Google || type == Apple);
    btMail->SetActive(!Links::Get().supportMail.empty());
    flag->sprite = AtlasLoader::GetCountryResource(save.lan);
    FitPanel(*panel, *rows);
}

// A guest who has changed his name.
void Popup_Account::ShowExample()
{
    tUID->text = Format(Lan::Get("Str_UID"), "Wanderer");
    flag->sprite = AtlasLoader::GetCountryResource(LocalSaving::GetOption().lan);
    for (const Ref<Object>& shown : {oNeedDia, oGoogleLogin, oAppleLogin})
        shown->SetActive(true);
    FitPanel(*panel, *rows);
}

// ---- Linking, leaving, deleting. They run to their end even when the player closes the popup meanwhile.

Task<> Popup_Account::Link(Account::AccountType type)
{
    constexpr int kBelongsToAnother = 409, kIsBeingClosed = 410;
    // Asked before NetworkWait is made, so the wait covers the linking itself and not the time the
    // player takes to answer.
    const bool isWanted = co_await Sdk::providers->Ask();
    if (!isWanted)
        co_return;
    const NetworkWait wait;
    const std::optional<Backend::Reply> reply = co_await SignIn::Link(type);
    if (!reply) // the player has cancelled it
        co_return;
    if (reply->IsSuccess()) {
        UiTicker::SetTicker(TickerType::AccountLink, false);
        const std::map<MissionType, int> linked{{Act::LinkAccount, 1}};
        // The mission is awaited before BeginAnew, which resets the local data and leaves for the
        // title.
        co_await API::AchieveMission(linked);
        BeginAnew();
        Toast("Str_LinkDone");
    } else if (reply->statusCode == kBelongsToAnother) {
        // Nothing has been linked here. The player may log out instead, which leads to the title.
        Ask("Str_AccountAlreadyExist", [] { Logout(); });
    } else {
        // An account that is being closed gets the toast and, like other failures, the message
        // below with the service's own words.
        if (reply->statusCode == kIsBeingClosed)
            Toast("Warning_Now_Withdraw");
        Popup_Common::Tell("Backend Link Failed : " + reply->message + " " + reply->errorCode);
    }
}

// Static, as are Link and DeleteAccount: nothing after the co_await may depend on the popup still
// being open.
Task<> Popup_Account::Logout()
{
    const NetworkWait wait;
    const bool isOut = co_await SignIn::Logout();
    if (isOut)
        BeginAnew();
    else
        ShopHelper::NetworkError();
}

void Popup_Account::OnClick_DeleteAccount()
{
    // Two questions in a row: the second is asked after a yes to the first, and DeleteAccount runs
    // after a yes to both.
    Ask("Str_DeleteWarning2", [] { Ask("Str_DeleteWarning", [] { DeleteAccount(); }); });
}

Task<> Popup_Account::DeleteAccount()
{
    const NetworkWait wait;
    const bool isDeleted = co_await SignIn::DeleteAccount();
    if (isDeleted)
        BeginAnew();
    else
        ShopHelper::NetworkError();
}

// ---- Name and country

void Popup_Account::OnClick_ChangeNick()
{
    // The pulse ends at the first press, even if the name is then refused.
    StopPulse();
    // Trimmed first, so that a name of nothing but spaces counts as empty.
    const std::string nickname(Trim(_nick->Text()));
    const CostData& goods = CostData::info();
    if (nickname.empty())
        return Toast("Str_NickWarning3");
    // Found anywhere in the name and with regard to case: "AGMA" is refused, "Agma" goes on.
    if (nickname.find("GM") != nickname.npos)
        return Toast("Str_NickWarning");
    // The free first change skips the question of payment. Later ones stop here when CanPay says
    // no.
    if (WasRenamed() && !ShopHelper::CanPay(RewardType::Dia, kRenamePrice))
        return;
    const CostData::Timer* timer = goods.GetTimer(TimerType::NickChange);
    const TimeSpan left = MainUiHelper::StringToDateTime(timer ? timer->l : "") - ServerClock::Now();
    // What remains until the stored time. If that is two hours ahead, the change is refused and
    // the toast tells the two hours; at zero or below the way is free.
    if (left.ticks > 0)
        return Toast("Str_NickLeftTime", MainUiHelper::GetLeftDate(left));
    // The name is escaped because the question is text with markup, and what the player typed must
    // appear as he typed it. The callback takes a copy of the name, so later typing in the field
    // doesn't change what he agreed to.
    Popup_Common::Ask(Format(Lan::Get("Str_NickWarning2"), EscapeMarkup(nickname)),
                      IfAlive(this, [this, nickname] { ChangeNick(nickname); }));
}

Task<> Popup_Account::ChangeNick(std::string nickname)
{
    // Checked after the wait, since the popup may be closed in the meantime. The toasts need no
    // popup and come before that check.
    const Ref self(this);
    const NetworkWait wait;
    const ApiCallBack done = co_await API::ChangeNickname(nickname);
    // An invalid name has its own message. TellFailure reports other failures and returns true for
    // them, which leaves the last toast to success.
    if (done.errorName == Shared::OVErrors::InvalidRequest)
        Toast("Str_NickWarning");
    else if (!API::TellFailure(done))
        Toast("Str_NickChanged");
    if (!self)
        co_return;
    // A refused name stays in the field, so that the player can correct it.
    if (done.success)
        _nick->Set("");
    UpdateUi();
}

void Popup_Account::OnClick_ChangeCountry()
{
    PopUpManager::ShowPopUp<Popup_Country>()->SetUi(
        UserOption::AllCountryLanguages(), IfAlive(this, [this](SystemLanguage language) { ChangeCountry(language); }));
}

Task<> Popup_Account::ChangeCountry(SystemLanguage language)
{
    const Ref self(this);
    const NetworkWait wait;
    const ApiCallBack changed = co_await API::ChangeCountry(language);
    // After a failure the picker stays open for another try.
    if (API::TellFailure(changed))
        co_return;
    // The picker is closed even if this popup is already gone; the refresh alone needs it.
    PopUpManager::HidePopup(PopUpState::Popup_Country);
    if (self)
        UpdateUi();
}

// ---- Help

void Popup_Account::OnClick_CopyUID()
{
    Clipboard::Set(Orvane::Nickname());
    Toast("Str_CopyExplain");
}

void Popup_Account::OnClick_Tip()
{
    Popup_Info::Explain("Str_AccountTip_Title", {"Str_AccountTip_1", "Str_AccountTip_2", "Str_AccountTip_3",
                                                 "Str_AccountTip_4", "Str_AccountTip_7"});
}

void Popup_Account::OpenEmailClient()
{
    Links::WriteToSupport(Lan::Get("Str_AccountRecoverySubject"), Lan::Get("Str_AccountRecoveryBody"));
}
