// The whole battle scene, played through its buttons.
#pragma once

#include "battle/buffs/buff_manager.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/ads/app_lovin.h"
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/scenes/scene_manager.h"
#include "core/sdk/rewarded_ads_sdk.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/objects/world.h"
#include "engine/player.h"
#include "engine/random/random.h"
#include "engine/widgets/rect_transform.h"
#include "field/records/unsent_results.h"
#include "paths.h"

#include <gtest/gtest.h>

// Each test gets a freshly started core, and Begin may be called more than once within it. The
// helpers are static and work on the global managers, so they carry no state of their own. Player
// input goes through Player, and time passes only when Run steps the loop.
class BattleScene : public testing::Test
{
protected:
    PlayerFiles files;

    BattleScene()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
        // The local ads have to be in place before the ad service is initialised in the next line.
        Sdk::rewardedAds = std::make_unique<LocalRewardedAds>();
        AppLovin::instance().Init();
    }
    ~BattleScene() override
    {
        Loop::Reset();
        EventManager::Initialize();
    }

    // `change` prepares what the player brings.
    static void Begin(const std::function<void(OutGameData&)>& change = {}, int map = 11)
    {
        Random::Seed(3);
        // Clears what an earlier Begin left in the global loadout before `change` fills it.
        GameManager::SetOutData({});
        OutGameData& loadout = GameManager::outData();
        loadout.mapId = map;
        if (change)
            change(loadout);
        SceneManager::ChangeScene_Sync(eSceneType::InGame);
        Run(0.5f);
    }
    static void Run(float seconds)
    {
        // Steps of a sixtieth of a second: Run(0.5f) makes about 30 of them, and Run(0) none.
        for (float passed = 0; passed < seconds; passed += 1 / 60.0f)
            Loop::Step();
    }

    // Popups are searched before the scene, so a name found in both means the one in the popup. A
    // missing name throws, which fails the test with that name instead of following a null
    // pointer.
    static Object& Find(std::string_view name)
    {
        if (Object* popup = PopUpManager::instance().object->FindBelow(name))
            return *popup;
        Object* found = World::SceneRoot().FindBelow(name);
        if (!found)
            throw std::runtime_error("no object " + std::string(name));
        return *found;
    }
    // The popup must exist and contain the name, as neither is checked here.
    static Object& In(PopUpState popup, std::string_view name)
    {
        return *PopUpManager::GetPopup(popup)->object->FindBelow(name);
    }
    static Vec2 CenterOf(const Object& object) { return object.Get<RectTransform>()->WorldBounds().Center(); }
    static void Tap(const Object& object) { Player::Click(CenterOf(object)); }

    static void WatchAd()
    {
        Run(5.1f);
        Tap(*World::PersistentRoot().FindBelow("AdScreen")->FindBelow("btClose"));
    }

    static bool IsOpen(PopUpState popup) { return PopUpManager::IsPopupShowing(popup); }
    // Takes offers until none is left.
    static void TakeOffers()
    {
        // The limit of 20 keeps a popup that won't close from hanging the test.
        for (int i = 0; i < 20 && IsOpen(PopUpState::Popup_Buff); ++i) {
            Tap(In(PopUpState::Popup_Buff, "row2"));
            Run(0.7f);
        }
    }
};

// Counts an event of the bus, and keeps what it carried last.
template <class Signature>
struct Heard;
// Lets a test write Heard ends(UEventType::PadEndDrag) and have the argument types deduced from
// the event.
template <class Signature>
Heard(const BusEvent<Signature>&) -> Heard<Signature>;

template <class... Values>
struct Heard<void(Values...)>
{
    explicit Heard(const BusEvent<void(Values...)>& newEvent) : event(newEvent)
    {
        // The bus is given this object's address, so a Heard has to stay where it was made until
        // its destructor signs it off.
        EventManager::Add_Event(event, this, &Heard::Take);
    }
    ~Heard() { EventManager::Remove_Event(event, this, &Heard::Take); }
    void Take(Values... values)
    {
        ++count;
        last = {values...};
    }

    const BusEvent<void(Values...)>& event;
    int count = 0;
    // Holds decayed copies, so that arguments passed by reference can still be read after the
    // call. Until the first event they are value-initialised.
    std::tuple<std::decay_t<Values>...> last;
};
