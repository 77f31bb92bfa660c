// The player's account: his name and country, and the ways to link, leave and delete it. All but copying his name and
// asking for help goes through the service; logging out, linking and deleting end at the title.
#pragma once

#include "core/account/account.h"
#include "core/popups/ui_popup.h"
#include "engine/text/label.h"
#include "engine/time/task.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text_input.h"
#include "rules/text/system_language.h"

class Popup_Account : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Account>& type);

    void OnCreated() override;
    void OnShown() override { UpdateUi(); }
    void ShowExample() override;

    void OnClick_ChangeCountry();
    void AccountSocialChange() { Link(Account::AccountType::Google); }
    void AccountSocialChangeIOS() { Link(Account::AccountType::Apple); }
    void OnClick_Logout() { Logout(); }
    void OnClick_CopyUID();
    void OnClick_ChangeNick();
    void OnClick_DeleteAccount();
    void OnClick_Tip();
    void OpenEmailClient();

private:
    void UpdateUi();
    void StopPulse();
    Task<> ChangeNick(std::string nickname);
    Task<> ChangeCountry(SystemLanguage language);
    static Task<> Link(Account::AccountType type);
    static Task<> Logout();
    static Task<> DeleteAccount();

    Ref<Label> tAccountLv, tUID;
    Ref<TextInput> _nick;
    Ref<Object> oNeedDia, oGoogleLogin, oAppleLogin, oLogout;
    Ref<Object> btMail;
    Ref<Image> flag;
    Ref<RectTransform> panel, rows;
    Tween _nickScaleTween; // draws the eye to the first change, which is free
};
