/*
 * Sets the pace of the battle in two separate ways: the player's choice goes to Time::SetSpeed(),
 * while open popups put a request to stop or slow down into `hold`. So a popup doesn't touch the
 * choice. The choice is also saved in the options, from which the button takes it when it is
 * created.
 */
#include "hud/bt_speed.h"

#include "battle/game/game_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/assets/atlas_loader.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "engine/device/application.h"
#include "engine/widgets/parts.h"
#include "rules/text/format.h"

#include <algorithm>

const AtStart btSpeed{[] { Types::Add<Bt_Speed>(); }};

namespace {

// The label counts steps and not the scale: x2 has index 1, so the battle runs at 1.5 while the
// button shows "x2".
constexpr float kScales[] = {1, 1.5f, 2}; // by speed
constexpr float kSlow = 0.1f;

BattleSpeed Fastest()
{
    return GameManager::outData()._speed ? BattleSpeed::x3 : BattleSpeed::x2;
}

} // namespace

void Bt_Speed::Describe(TypeBuilder<Bt_Speed>& type)
{
    FIELDS(type, oImage, icon, slow, tSpeed);
    OPERATIONS(type, OnClick_Speed);
}

void Bt_Speed::OnCreated()
{
    // A saved x3 falls back to x2 while the third speed isn't unlocked, and SetSpeed() then saves
    // x2.
    SetSpeed(std::clamp(LocalSaving::GetOption().speed, Speed::x1, Fastest()));
    EventManager::Add_Event(UEventType::ShowPopup, this, &Bt_Speed::ShowPopup);
}

void Bt_Speed::OnFirstFrame()
{
    Show(oImage, GameManager::tutoType() != TutoType::Tuto_1);
}

// A player who has left the app finds the battle paused when he comes back.
void Bt_Speed::OnPaused(bool paused)
{
    constexpr int kFirstWave = 1; // nothing to lose yet
    if (paused || Application::isEditor || WaveManager::wave <= kFirstWave)
        return;
    // A popup that holds the battle anyway is enough; no second one is opened for it.
    const std::vector<PopUpState> open = PopUpManager::GetActivePopups();
    if (std::ranges::find_first_of(open, timeStop_Always) == open.end() && GameManager::instance)
        GameManager::instance->EscPopup();
}

void Bt_Speed::OnRemoved()
{
    hold.End();
    // Goes past SetSpeed(), which would save x1 as the player's choice.
    Time::SetSpeed(1);
}

void Bt_Speed::OnClick_Speed()
{
    SetSpeed(_speed >= Fastest() ? Speed::x1 : static_cast<Speed>(static_cast<int>(_speed) + 1));
}

void Bt_Speed::SetSpeed(Speed speed)
{
    _speed = speed;
    Time::SetSpeed(kScales[static_cast<size_t>(speed)]);
    const int number = static_cast<int>(speed) + 1;
    SetSprite(icon, AtlasLoader::GetSprite(AtlasType::InGameUI, Format("Icon_Speed_{0}", number)));
    tSpeed->text = Format("x{0}", number);
    if (LocalSaving::GetOption().speed != speed)
        LocalSaving::GetOption().SetSpeed(speed);
}

void Bt_Speed::CheckSpeed()
{
    const std::vector<PopUpState> open = PopUpManager::GetActivePopups();
    const auto isAnyOpen = [&open](const auto& popups) {
        return std::ranges::find_first_of(open, popups) != open.end();
    };
    // Stopping wins over slowing when popups of both kinds are open. The assignment replaces the
    // former request, and an empty one takes its place when neither kind is open.
    hold = isAnyOpen(timeStop_Always) ? Time::Stop() : isAnyOpen(slow) ? Time::Slow(kSlow) : Time::Request();
}
