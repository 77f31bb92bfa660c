/*
 * Shows the saved options and writes each change back at once, with no separate confirm except for
 * the language. A handler saves first and then raises OptionChanged, so listeners find the new
 * value in the save. UpdateUi redraws every control from the save, the device's permission and the
 * configured links; it runs on showing, after a switch and on return from the device's settings.
 */
#include "lobby/options/popup_lobby_option.h"

#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/platform/links.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/sdk/push_sdk.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/fit_panel.h"
#include "lobby/account/country_pickers.h"
#include "lobby/start/push_token_manager.h"
#include "rules/text/lan.h"

const AtStart popupLobbyOption{[] { Types::Add<Popup_LobbyOption>(); }};

namespace {

// Whether the game has texts in this language: where it has none, the table gives the English ones.
bool IsWritten(SystemLanguage language)
{
    constexpr const char* kKey = "Str_LanguageConfirm";
    // One key stands for the whole language: if its text equals the English one, the language
    // counts as missing. English itself would fail that comparison, so it is let through first.
    return language == SystemLanguage::English || Lan::Get(kKey, language) != Lan::Get(kKey, SystemLanguage::English);
}

} // namespace

void Popup_LobbyOption::Describe(TypeBuilder<Popup_LobbyOption>& type)
{
    // These five are named by hand because their names in the template lack the underscore of the
    // members.
    type.Field("chat", &Popup_LobbyOption::_chat)
        .Field("vibe", &Popup_LobbyOption::_vibe)
        .Field("push", &Popup_LobbyOption::_push)
        .Field("bgm", &Popup_LobbyOption::_bgm)
        .Field("sfx", &Popup_LobbyOption::_sfx);
    FIELDS(type, tLanguage, btCommunity, btPrivacy, btTerms, panel, rows);
    OPERATIONS(type, OnClick_Chat, OnClick_Vibe, OnClick_Push, OnBgmChanged, OnSfxChanged, OnClick_Language,
               OnClick_Discord, OnClick_Privacy, OnClick_Terms);
}

void Popup_LobbyOption::OnPaused(bool paused)
{
    // Returning to the game matters only while the popup is open; OnShown refreshes it otherwise.
    if (!paused && IsActive())
        UpdateUi();
}

void Popup_LobbyOption::UpdateUi()
{
    const UserOption& option = LocalSaving::GetOption();
    _chat->Set(option.chat);
    _vibe->Set(option.vibe);
    _push->Set(PushTokenManager::IsNotificationAllowed());
    _push->object->SetActive(Sdk::push->HasSettings());
    // Set silently, since filling in the saved volume isn't a change made by the player.
    _bgm->SetSilently(option.bgm);
    _sfx->SetSilently(option.sfx);
    // The saved language may be one without texts of its own. The player then sees English ones,
    // so English is named.
    tLanguage->text = UserOption::LanguageName(IsWritten(option.lan) ? option.lan : SystemLanguage::English);
    const Links& links = Links::Get();
    // A link that isn't configured hides its button, so the handlers below needn't deal with an
    // empty page.
    btCommunity->SetActive(!links.communityPage.empty());
    btPrivacy->SetActive(!links.privacyPage.empty());
    btTerms->SetActive(!links.termsPage.empty());
    FitPanel(*panel, *rows);
}

void Popup_LobbyOption::OnClick_Chat()
{
    // ChangeChat runs as an argument, so the option has changed before any listener hears of it.
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::Chat, LocalSaving::GetOption().ChangeChat());
    UpdateUi();
}

void Popup_LobbyOption::OnClick_Vibe()
{
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::Vibe, LocalSaving::GetOption().ChangeVibe());
    UpdateUi();
}

// Only the device's own settings can change this permission.
void Popup_LobbyOption::OnClick_Push()
{
    // The switch isn't moved here. OnPaused reads the permission again when the player comes back.
    Popup_Common::Ask(Lan::Get("Str_PushRequest"), PushTokenManager::OpenSettings);
}

void Popup_LobbyOption::OnBgmChanged()
{
    // The slider already shows its new value, so no UpdateUi is needed. The save comes before the
    // event and the sound manager.
    LocalSaving::GetOption().SetBgm(_bgm->Value());
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::BGM, _bgm->Value());
    Sound_Manager::OptionChanged();
}

void Popup_LobbyOption::OnSfxChanged()
{
    LocalSaving::GetOption().SetSfx(_sfx->Value());
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::Sfx, _sfx->Value());
}

void Popup_LobbyOption::OnClick_Language()
{
    const auto all = UserOption::Translated_Language();
    std::vector<SystemLanguage> languages;
    // Offers only languages that have texts, by the same test that picks the name on the label.
    std::ranges::copy_if(all, std::back_inserter(languages), IsWritten);
    PopUpManager::ShowPopUp<Popup_CountryText>()->SetUi(languages, AskForLanguage);
}

// Asks in the new language, so that a player who chose it by mistake notices at once.
void Popup_LobbyOption::AskForLanguage(SystemLanguage language)
{
    PopUpManager::ShowPopUp<Popup_Common>()
        ->SetText(Lan::Get("Str_LanguageConfirm", language))
        ->SetButtonText(Lan::Get("Str_Yes", language), Lan::Get("Str_No", language))
        ->SetCallBack_Common([language] {
            LocalSaving::GetOption().SetLan(language);
            SceneManager::ChangeScene_Sync(eSceneType::Title);
        });
}

void Popup_LobbyOption::OnClick_Discord()
{
    Links::Open(Links::Get().communityPage);
}

void Popup_LobbyOption::OnClick_Privacy()
{
    Links::Open(Links::Get().privacyPage);
}

void Popup_LobbyOption::OnClick_Terms()
{
    Links::Open(Links::Get().termsPage);
}
