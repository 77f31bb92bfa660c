// Particles: pieces that fly apart when their object appears, fall, and are gone: dust, chips, confetti.
//
// Where each piece is follows from the time since then, so nothing has to be moved, and what is over costs nothing. No
// two runs look alike, but they draw from no chance that a game may depend on.
//
//     <Particles sprite="Effect/Chip" count="4" speed="2,3.5" way="30,150" weight="9" spin="600"/>
//
// Lengths are units of the world; in the UI, a hundred of its units.
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/drawing/painter.h"

class Particles final : public Component, public Drawable
{
public:
    SpriteRef sprite;
    std::vector<Color> colors{Color{}}; // by turns
    int count = 8;
    float seconds = 0.5f; // that a piece is seen
    float delay = 0;      // from the first piece to the last one
    bool realTime = false;
    Vec2 area;         // where they begin, around the object
    Vec2 way{0, 360};  // degrees, from and to; each piece has its own part of them
    Vec2 speed{1, 1};  // units a second at first; least and most, as for the size
    float weight = 0;  // by how much they fall faster each second
    float drag = 1;    // the part of their speed that the air takes each second
    Vec2 size{1, 1};   // of the sprite's own
    float endSize = 1; // of the piece's size at first
    float spin = 0;    // degrees a second at most, either way
    float flutter = 0; // turns a second about an axis of their own, as paper has it

    static void Describe(TypeBuilder<Particles>& type);

    void Draw(Painter& painter) override;

    void OnEnabled() override;

private:
    double Now() const;

    double begun = 0;
    uint32_t run = 0;
};
