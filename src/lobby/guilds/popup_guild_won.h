// Popup_GuildWon: the members of the player's guild and, for those who lead it, the players who want to join. It
// loads both anew whenever the guild has changed.
#pragma once

#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "lobby/guilds/guild_popup.h"
#include "session/api/api.h"

class UiGuildMemberElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiGuildMemberElement>& type);

    const std::string& StandsFor() const { return memberInfo.nickname; }
    void SetMember(const GuildMemberInfo& member);

    void OnClick_Profile();

private:
    GuildMemberInfo memberInfo;
    Ref<Label> tNickname, tLevel, tLastLogin, tGoods;
    Ref<Object> leader;
    Ref<Image> imgHero, imgFlag;
};

class UiGuildApplicantElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiGuildApplicantElement>& type);

    const std::string& StandsFor() const { return memberInfo.nickname; }
    void SetApplicant(const GuildMemberInfo& applicant);

    void OnClick_Approve();
    void OnClick_Reject();

private:
    GuildMemberInfo memberInfo;
    Ref<Label> tNickname;
};

class Popup_GuildWon final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildWon>& type);

    void OnShown() override;
    void ShowExample() override;

    void OnClick_Info();
    void OnClick_LeaveGuild();

private:
    void UpdateUi(const GuildInfo& guild) override;
    Task<> Load();
    void Show(const std::vector<GuildMemberInfo>& members, const std::vector<GuildMemberInfo>& applicants);

    int loads = 0; // of several only the last counts
    std::vector<Ref<UiGuildMemberElement>> listElements;
    std::vector<Ref<UiGuildApplicantElement>> listApplicants;
    Ref<Label> tMemberCount;
    Ref<Object> btManage;
};

// One member: what he has brought, and what the master may do.
class Popup_GuildMemberProfile final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildMemberProfile>& type);

    void SetMember(const GuildMemberInfo& member);
    void OnShown() override {} // the list has just read the guild
    void ShowExample() override;

    void OnClick_Kick();
    void OnClick_TransferMaster();

private:
    void UpdateUi(const GuildInfo&) override { SetMember(memberInfo); }

    using Call = Task<ApiCallBack> (*)(std::string gamerIndate);
    void Ask(const char* question, Call call, const char* done);
    Task<> Do(Call call, const char* done);

    GuildMemberInfo memberInfo;
    Ref<Label> tNickname, tLastLogin, tAttendCount, tGoods, tGoods2;
    Ref<Image> imgHero;
    Ref<Object> btKick, btTransferMaster;
};
