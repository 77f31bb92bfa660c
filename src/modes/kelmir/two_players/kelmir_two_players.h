// Kelmir_TwoPlayers: a run through rooms that two players clear side by side, each in a battle of his own.
//
// Both games build the same rooms. Each decides alone where its player goes and what he clears, and tells the other one
// afterwards. What either has cleared is cleared for both, and makes the rooms of both harder. Nobody may walk into the
// room in which his partner fights; should both walk into one at the same moment, both stay.
//
// What happens is told by FusionNetwork::Tell, which the own side hears too: RPC takes what both sides say.
//
// A variant says how much harder each room becomes, and what else it counts. Its template brings the display of the
// partner, PartnerDisplay.
#pragma once

#include "engine/widgets/image.h"
#include "modes/kelmir/kelmir_room_bosses.h"
#include "rules/match/match_records.h"

#include <span>

class UiChatManager;
class UiMultiPlayer2Unit;
struct Buff_Select;
struct FieldUnitData;
enum class Team : int32_t;

class Kelmir_TwoPlayers : public Kelmir_RoomBosses
{
public:
    static void Describe(TypeBuilder<Kelmir_TwoPlayers>& type);

    int64_t GetMapRecord(EndResult) override { return std::ssize(kelmir.l_clearRooms); }
    std::vector<int> GetEvents() const override { return {1, 4, 6, 7, 8, 9}; }
    void ChangeMap(bool alreadyClear) override;
    void UnitReturned(const BattleEntity* fallen) override;
    void KelmirEnter(Dir door) override;
    void WaveChanged() override;
    void Play_BGM() override;

    void OnPointerDown(); // on the partner's portrait: what he has, while it is held
    void OnPointerUp();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;

protected:
    // What the first, second … cleared room multiplies enemies by. Each adds to all before it.
    virtual std::span<const float> GetRoomUps() const = 0;
    void RoomOpened() override;

private:
    float GetRoomStrength() const final;

    // ---- What this player tells
    void BuffSend(const Buff_Select& offer);
    void BuffAdded(const Buff_Select& offer);
    void MyUnitCardDataChanged(const std::shared_ptr<FieldUnitData>& card);
    void UnitCountChanged(UnitType, Team team);
    void LifeChanged();
    void ShowSent(const Buff_Select& offer);

    // ---- What his partner tells
    void RPC(RPCType type, const std::string& text, int sender);
    void Hear(const RpcRoomDataChanged& room, int sender);
    void Hear(const RpcSendUnit& sent, int sender);
    void Hear(const RpcChat& line, int sender);
    void Hear(const RpcLifeChanged& lives, int sender);
    void PartnerMoved(int roomID);
    void OtherPlayerHpChanged(float hp);
    void UpdateOtherPlayerUi();
    void SetLife(int otherPlayerLife);

    std::string bgm;
    float atkUp_bySend = 0, hpUp_bySend = 0; // %, what the hero has gained by sending offers
    std::string toldUnits;
    bool areUnitsNew = false;

    Ref<UiChatManager> uiChatManager;
    Ref<Image> otherPlayer_hpBar, otherPlayer_hero;
    std::vector<Ref<Image>> l_otherPlayer_life;
    Ref<UiMultiPlayer2Unit> uiMultiPlayer2Unit;
};
