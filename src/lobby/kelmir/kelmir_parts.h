// Pieces of a village that join where they touch. A piece is a Kelmir_Parts with a Body, and below it its Kelmir_Tiles,
// each with a trigger: a tile that meets one of another piece shows whether the two go together there.
//
//     <Object name="piece"> <Body/> <Kelmir_Parts sort="2"/>
//       <Object name="edge"> <Collider box="1,1" trigger="true"/> <Kelmir_Tile type="Joint"/> … </Object>
//     </Object>
#pragma once

#include "engine/drawing/sprite.h"
#include "engine/physics/collider.h"
#include "engine/templates/named_enum.h"
#include "engine/widgets/parts.h"
#include "rules/kelmir/kelmir_types.h"

NAMED_ENUM(Kelmir_Tile_Type, Full, Joint); // joints fit those of other pieces

class Kelmir_Tile final : public Component
{
public:
    static void Describe(TypeBuilder<Kelmir_Tile>& type);

    Kelmir_Tile_Type type{};
    KelmirSort sort{};     // that of its piece
    bool creature = false; // a companion may stand here

    bool IsJointAble() const { return isJointAble; }               // fits the tile that it touched last
    bool IsActive() const { return oImage->object->ActiveSelf(); } // touches another tile
    const std::vector<Ref<Kelmir_Tile>>& Touching() const { return l_stayTiles; }

    void OnCreated() override { Show(oImage, false); }
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    Ref<Sprite> oImage; // shown while it touches another, in a colour that tells
    bool isJointAble = false;
    std::vector<Ref<Kelmir_Tile>> l_stayTiles;
};

class Kelmir_Parts final : public Component
{
public:
    static void Describe(TypeBuilder<Kelmir_Parts>& type);

    bool IsAbleToJoint() const;          // where it lies now
    Kelmir_Parts* GetOtherParts() const; // the piece that it touches; null when it lies alone

    void OnCreated() override;

private:
    KelmirSort sort{};
};
