/*
 * Finds out whether pieces of the village fit where they touch. Triggers drive it: a tile lists
 * the tiles that it overlaps and colours its image by the one that entered last. That image is
 * also the tile's state, since IsActive reads whether it is shown. A piece stores nothing about
 * contacts but asks the tiles below it at each call.
 */
#include "lobby/kelmir/kelmir_parts.h"

#include "engine/lists.h"
#include "engine/templates/type_builder.h"

namespace {

constexpr Color kFits{166 / 255.0f, 251 / 255.0f, 113 / 255.0f, 90 / 255.0f};
constexpr Color kBlocked{136 / 255.0f, 65 / 255.0f, 56 / 255.0f, 90 / 255.0f};

// Gives the same answer with the two swapped, so both tiles of a contact show the same colour.
bool GoTogether(const Kelmir_Tile& one, const Kelmir_Tile& other)
{
    return (one.sort == KelmirSort::Creature && other.creature) ||
           (other.sort == KelmirSort::Creature && one.creature) ||
           (one.type == Kelmir_Tile_Type::Joint && other.type == Kelmir_Tile_Type::Joint);
}

} // namespace

// ---- A tile

void Kelmir_Tile::Describe(TypeBuilder<Kelmir_Tile>& type)
{
    FIELDS(type, type, creature, oImage);
}

void Kelmir_Tile::OnTriggerEnter(Collider&, Collider& other)
{
    auto* tile = other.object->Get<Kelmir_Tile>();
    if (!tile)
        return;
    // Listed once even if it enters again, so that a single exit removes it.
    if (!Contains(l_stayTiles, tile, &Ref<Kelmir_Tile>::Get))
        l_stayTiles.emplace_back(tile);
    isJointAble = GoTogether(*this, *tile);
    oImage->color = isJointAble ? kFits : kBlocked;
    Show(oImage, true);
}

void Kelmir_Tile::OnTriggerExit(Collider&, Collider& other)
{
    const auto* tile = other.object->Get<Kelmir_Tile>();
    // Tiles destroyed in the meantime are dropped too.
    std::erase_if(l_stayTiles, [tile](const Ref<Kelmir_Tile>& one) { return !one || one.Get() == tile; });
    if (l_stayTiles.empty())
        Show(oImage, false);
}

// ---- A piece

void Kelmir_Parts::Describe(TypeBuilder<Kelmir_Parts>& type)
{
    FIELDS(type, sort);
}

void Kelmir_Parts::OnCreated()
{
    for (Kelmir_Tile* tile : object->AllBelow<Kelmir_Tile>())
        tile->sort = sort;
}

// Two joints must touch others; a companion needs one tile that fits.
bool Kelmir_Parts::IsAbleToJoint() const
{
    // A tile keeps its last isJointAble after parting, so hidden tiles must go before the count.
    // Both counts are exact: three touching joints do not pass as two.
    std::vector<Kelmir_Tile*> met = object->AllBelow<Kelmir_Tile>();
    std::erase_if(met, [](const Kelmir_Tile* tile) { return !tile->IsActive(); });
    return std::ranges::count(met, Kelmir_Tile_Type::Joint, &Kelmir_Tile::type) == 2 ||
           (sort == KelmirSort::Creature && std::ranges::count_if(met, &Kelmir_Tile::IsJointAble) == 1);
}

Kelmir_Parts* Kelmir_Parts::GetOtherParts() const
{
    // With several neighbours, the first found in the order of the tiles wins.
    for (const Kelmir_Tile* tile : object->AllBelow<Kelmir_Tile>())
        for (const Ref<Kelmir_Tile>& other : tile->Touching())
            if (other)
                return other->object->GetAbove<Kelmir_Parts>();
    return nullptr;
}

const AtStart kelmirParts{[] { Types::Add<Kelmir_Parts, Kelmir_Tile>(); }};
