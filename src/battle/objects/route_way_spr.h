// RouteWay_Spr: a trail of marks from the hero to a place of the map. It follows the hero and goes when he is there.
#pragma once

#include "engine/navigation/navigation.h"
#include "engine/time/task.h"

class RouteWay_Spr final : public Component
{
public:
    static void Describe(TypeBuilder<RouteWay_Spr>& type) { FIELDS(type, trSpr); }

    void StartWay(const std::vector<Vec2>& waypoints, Vec2 end); // the first trail grows, mark by mark

    void OnCreated() override;
    void OnFrame() override;

private:
    Task<> Grow(std::vector<Vec2> route);
    void Lay(size_t mark, Vec2 place, Vec2 direction);
    void HideFrom(size_t mark);
    void KelmirEnter() { Destroy(object); }

    Ref<Object> trSpr; // the mark that is copied
    std::vector<Ref<Object>> l_trs;
    Vec2 vOrigin; // where it leads
    NavPath path;
    bool growing = true;
};
