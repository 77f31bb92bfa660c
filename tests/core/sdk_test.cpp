// The stand-ins of outside services behave as games rely on them.
#include "core/player_files.h"
#include "core/sdk/identity_sdk.h"
#include "core/sdk/store_sdk.h"
#include "engine/assets/asset_root.h"
#include "engine/storage/preferences.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/account/identity_token.h"

#include <gtest/gtest.h>

namespace {

// The asset root is set before each test and the loop is reset after it, so that what one test
// leaves in the loop doesn't run on in the next.
class OutsideServices : public testing::Test
{
protected:
    void SetUp() override { SetAssetRoot(GAME_ASSETS); }
    void TearDown() override { Loop::Reset(); }

    template <class T>
    static T Await(Task<T> task)
    {
        // An answer that is there at once fails here: callers may rely on it coming only after the
        // call has returned.
        EXPECT_FALSE(task.IsDone()); // always in a later frame
        std::optional<T> answer;
        // The lambda captures nothing, because captures of a coroutine live in the lambda object
        // and not in its frame. Parameters are copied into the frame. The pointer is good only
        // until Await returns.
        const auto take = [](Task<T> from, std::optional<T>* to) -> Task<> { *to = co_await from; };
        take(task, &answer);
        Finish(task);
        return answer.value_or(T());
    }
    // The code of the failure, 0 for none.
    static int Await(Task<> task)
    {
        // Only an IdentityFailure becomes a code. One with code 0 couldn't be told from success.
        int code = 0;
        const auto take = [](Task<> from, int* to) -> Task<> {
            try {
                co_await from;
            } catch (const IdentityFailure& failure) {
                *to = failure.code;
            }
        };
        take(task, &code);
        Finish(task);
        return code;
    }

    const PlayerFiles files;
    LocalIdentity identity;

private:
    template <class T>
    static void Finish(const Task<T>& task)
    {
        // Ten frames at most, so a task that hangs fails the test instead of blocking it.
        for (int i = 0; i < 10 && !task.IsDone(); ++i)
            Loop::Step();
        EXPECT_TRUE(task.IsDone());
    }
};

TEST_F(OutsideServices, AnIdentityLastsAndCanBeProved)
{
    EXPECT_FALSE(identity.User());
    EXPECT_EQ(Await(identity.SignInAnonymously()), 0);
    const IdentityUser guest = identity.User().value();
    EXPECT_TRUE(guest.isAnonymous);
    Preferences::Close(); // the next run
    // Nobody signs in again here, so the id has to come from what was stored.
    EXPECT_EQ(identity.User()->id, guest.id);

    const std::string token = Await(identity.Token(true));
    const int64_t now = Time::UtcMilliseconds() / 1000;
    EXPECT_EQ(IdentityToken::Check(token, now), guest.id);
    // Two lifetimes ahead the token has run out; 1000 seconds back it isn't valid yet.
    EXPECT_FALSE(IdentityToken::Check(token, now + 2 * IdentityToken::kLifeSeconds));
    EXPECT_FALSE(IdentityToken::Check(token, now - 1000));
    std::string forged = token;
    // The swap is sure to change something: a leading '0' becomes '1', anything else becomes '0'.
    forged[0] = forged[0] == '0' ? '1' : '0'; // another user's id
    for (const std::string& wrong : {forged, token + "A", token.substr(0, token.rfind('.')), std::string("a.b.c.d")})
        EXPECT_FALSE(IdentityToken::Check(wrong, now)) << wrong;
}

TEST_F(OutsideServices, AnAccountBringsItsUserBack)
{
    Await(identity.SignInAnonymously());
    const std::string first = identity.User()->id;
    EXPECT_EQ(Await(identity.Link(IdentityProvider::Google, "me")), 0);
    EXPECT_EQ(identity.User()->id, first);
    EXPECT_FALSE(identity.User()->isAnonymous);

    identity.SignOut();
    EXPECT_FALSE(identity.User());
    Await(identity.SignInAnonymously());
    EXPECT_NE(identity.User()->id, first);
    // The account "me" belongs to the first user by now. Linking it to the new guest is refused,
    // while signing in with it changes over to the first user.
    EXPECT_EQ(Await(identity.Link(IdentityProvider::Google, "me")), IdentityFailure::kCredentialInUse);
    EXPECT_EQ(Await(identity.SignIn(IdentityProvider::Google, "me")), 0);
    EXPECT_EQ(identity.User()->id, first);

    EXPECT_EQ(Await(identity.SignInWithCustomToken("player7.proof")), 0);
    // The id is the part of the custom token before the dot.
    EXPECT_EQ(identity.User()->id, "player7");
    EXPECT_EQ(Await(identity.Token(false)), "player7.proof");
}

TEST_F(OutsideServices, APurchaseStaysOpenUntilItsGoodsAreGranted)
{
    LocalStore store;
    EXPECT_EQ(store.PriceText("shop_2001"), "$0.99");
    EXPECT_EQ(store.PriceText(""), "");
    EXPECT_FALSE(Await(store.Buy("nothing", "")));
    const StorePurchase first = Await(store.Buy("shop_2001", "")).value();
    const StorePurchase second = Await(store.Buy("shop_2001", "for the hero")).value();
    EXPECT_NE(first.id, second.id);
    Preferences::Close(); // the next run
    EXPECT_EQ(store.OpenPurchases().size(), 2u);
    store.Finish(first);
    // Finishing twice does no harm: the other purchase of the same product stays open, so one is
    // left and not none.
    store.Finish(first);
    ASSERT_EQ(store.OpenPurchases().size(), 1u);
    EXPECT_EQ(store.OpenPurchases()[0].id, second.id);
    EXPECT_EQ(store.OpenPurchases()[0].note, "for the hero");
}

} // namespace
