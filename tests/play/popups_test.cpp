// Every kind of popup that has a template, opened over a battle in each written language.
#include "battle/game/rank_upload.h"
#include "battle/hud/battle_scene.h"
#include "core/account/account.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/readable.h"
#include "engine/device/log.h"
#include "engine/templates/template.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/leaderboards.h"
#include "session/guild/guild_cache.h"

#include <thread>

namespace {

// Look for a partner at once, and close where there is no service.
constexpr PopUpState kOnline[] = {PopUpState::Popup_MultiRoom, PopUpState::Popup_AutoMatching};

class EveryPopup : public BattleScene, public testing::WithParamInterface<SystemLanguage>
{
protected:
    EveryPopup()
    {
        Orvane::Account.emplace();
        // Answers each upload with 204 on the spot, so that no rank leaves the test. The
        // destructor puts the real upload back.
        RankUpload::SetBoard([](RankType, RankTier, RankData) -> Task<int> { co_return 204; });
    }
    // Also runs when an assertion has ended the test early. The hook, the guild and the account
    // are shared by the whole program and would reach into the next language.
    ~EveryPopup() override
    {
        RankUpload::SetBoard(API::UpdateRank);
        Orvane::Account.reset();
        Log::SetHook({});
        GuildCache::Clear();
        Screen::Close();
    }
    static void JoinGuild() // whose popups close without one
    {
        GuildInfo guild;
        guild.guildName = "Oak Lodge";
        guild.inDate = "2026-01-01";
        guild.memberCount = 1;
        guild.statueData = GuildStatueData{.s = {{1001, 1, 4}}, .p = {{2001, 1, 0}}, .a = {{3001, 10, 0}}};
        GuildCache::Set(guild);
    }
};

TEST_P(EveryPopup, OpensReadableAndCloses)
{
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // Set before Begin, so that the battle and its popups are built in this language from the
    // start.
    LocalSaving::GetOption().lan = GetParam();
    Begin();
    TakeOffers();
    JoinGuild();
    ServerData::Current().Check(ServerClock::Now()); // as it is after a sign-in
    // Has to stay in scope until the end of the test, as the stop lasts only as long as this
    // request.
    const Time::Request stop = Time::Stop();         // else the battle opens popups of its own
    // Turns each logged error into a failure under the name of the popup that is open, even if the
    // popup looks right.
    Log::SetHook([](Log::Kind kind, const std::string& text) {
        if (kind == Log::Kind::Error)
            ADD_FAILURE() << text;
    });
    int opened = 0;
    for (const auto& [name, state] : kEnumNames<PopUpState>) {
        if (!Templates::Has(name) || std::ranges::count(kOnline, state) > 0)
            continue;
        SCOPED_TRACE(name);
        ++opened;
        UIPopUp* popup = PopUpManager::ShowPopUp(state);
        ASSERT_TRUE(popup);
        popup->ShowExample();
        Run(0.4f);
        // The answer comes in real time, which Run doesn't wait for. Hence the sleep: 1000 rounds
        // of 5 milliseconds give it at least five seconds.
        for (int i = 0; i < 1000 && PopUpManager::GetFrontPopup() != popup; ++i) { // it asks the service first
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Run(0.02f);
        }
        EXPECT_EQ(PopUpManager::GetFrontPopup(), popup);
        ExpectReadable(std::string(name), GetParam());
        // Clears away whatever else has opened too, so that the next popup starts with none
        // showing.
        PopUpManager::HideAll();
        EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
    }
    // Fails if no name matched a template, as the loop would then have checked nothing.
    EXPECT_GT(opened, 0);
}

INSTANTIATE_TEST_SUITE_P(Languages, EveryPopup,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
