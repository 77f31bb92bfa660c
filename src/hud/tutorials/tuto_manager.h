// TutoManager: guides through the three tutorial maps: it watches the battle, and at the right moment stops it for a
// few words, points a hand at the button to press, or lays a way to the doors. Every battle scene has one; in other
// battles it does nothing.
//
// Nothing is stored: a tutorial that is played again teaches again. The player may ignore all of it.
#pragma once

#include "core/sdk/analytics_sdk.h"
#include "core/tutorials/tuto_type.h"
#include "engine/time/task.h"

#include <map>

class BattleEntity;
class Ef_TouchHand_InGame;
class ShopUnitCard;
class UiButton;
struct FieldUnitData;
struct Room;
enum class RoomType : int32_t;

class TutoManager final : public Component
{
public:
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    using IsAnswer = bool (*)(const UiButton& pressed);

    void WaveChanged(int wave, int finalWave);
    void PadDrag() { isPadDrag = true; }
    void PadEndDrag() { isPadDrag = false; }
    void KelmirOpen(RoomType type, bool wasCleared);
    void KelmirRoomChanged(const Room* room);
    void UnitCreated(const BattleEntity* unit);
    void UnitReturned(const BattleEntity* unit);
    void ButtonClicked(Component* button);

    Task<> Welcome();
    Task<> TeachCombining(); // in the last wave of the first map
    Task<> TeachDoors();
    Task<> TeachReturns();
    Task<> TeachRedRoom(int room);
    void HintMerge();

    Task<> Talk(int idx);                           // until the player has heard it
    void Point(Object& target, IsAnswer newAnswer); // until a button is pressed that is the answer
    void SendEvent(ProgressionStatus status, const std::string& key);

    TutoType tutoType{};                                          // what this battle teaches
    bool _mixTuto = false, _reviveTuto = false, _redTuto = false; // have been taught
    bool isPadDrag = false;
    std::map<std::string, double> _dictTimer; // when each step began
    IsAnswer answer = nullptr;
    std::shared_ptr<FieldUnitData> returning; // comes back while the battle stands still
};
