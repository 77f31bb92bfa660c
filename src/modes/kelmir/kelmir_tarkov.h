// The extraction run: rooms are fought anew each time, and each is harder than the one before. Bosses leave a prize.
// The player keeps the items that he found only when he leaves through one of the three exits.
#pragma once

#include "modes/kelmir/kelmir_complexity.h"

enum class PopUpState : int32_t;

class Kelmir_Tarkov final : public Kelmir_Complexity
{
public:
    void ChangeRoom(int roomID, bool alreadyClear) override;
    void StartWave(bool alreadyClear, RoomType roomType) override;
    void UnitReturned(const BattleEntity* fallen) override;
    void Open_Room() override;
    void KelmirEnter(Dir door) override;
    bool IsCursed(const Room& room) const override;

    void OnCreated() override;

private:
    void OfferPrize();
    void PrizeTaken(PopUpState popup, bool isShown);
    void AskForExit();

    int _roomChangedCount = 0;
    bool isPrizeOffered = false; // the doors wait for the choice
};
