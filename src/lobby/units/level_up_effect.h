// LevelUpEffect: the moment in which a unit or hero has grown, or a weapon has awoken: its new level, and what that
// gave (templates/lobby/LevelUpEffect.xml). It hides itself, also with its popup, which may show another one next.
#pragma once

#include "engine/text/label.h"
#include "engine/time/task.h"
#include "rules/save/item_data.h"
#include "rules/units/unit_types.h"

class LevelUpEffect final : public Component
{
public:
    static void Describe(TypeBuilder<LevelUpEffect>& type);
    void OnDisabled() override { object->SetActive(false); }

    void Show(UnitType type, int before, int now); // levels
    void Show(const ItemData::Item& weapon);       // with its new star
    Task<> Over() const;                           // ends early when its popup closes

private:
    void Begin(const std::string& title, const std::string& level, const std::string& first, const std::string& second);

    Ref<Label> done, tLv, tHp, tAtt;
};
