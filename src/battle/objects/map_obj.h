// MapObj: a thing that lies on the map for the hero to pick up, break or meet. MapObjManager lays it:
//
//     MapObjManager::CreateMapObj(MapObjType::Exp, position, {ShowType::Up, i, count});
//
// The object is used again: whoever keeps one across frames compares `life`.
#pragma once

#include "battle/objects/map_obj_type.h"
#include "engine/objects/component.h"
#include "engine/time/tween.h"

#include <functional>

class MapObj : public Component
{
public:
    static void Describe(TypeBuilder<MapObj>& type) { FIELDS(type, amount); }

    virtual int GetAmount() const { return amount; }
    virtual void Show(MapObjType type, const Appearance& appearance);
    virtual void Hide(); // back to the pool

    MapObjType GetMapObjType() const { return _mapObjType; }
    Vec2 GetPos() const { return object->Position(); }
    void SetPos(Vec2 position) { object->SetPosition(position); }
    bool IsActive() const { return object->ActiveSelf(); }

    int life = 0; // goes up each time it is hidden

protected:
    using Callback = std::function<void()>;
    void ShowScale(Callback shown);

    struct Hop
    {
        float minRadius, maxRadius; // how far to the side it lands
        float height;
        float duration;
    };
    void ShowUp(const Appearance& appearance, const Hop& hop, Callback landed);

private:
    MapObjType _mapObjType{};
    int amount = 0; // of gold or gems
};
