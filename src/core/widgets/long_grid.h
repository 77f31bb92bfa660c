// LongGrid: a grid of any length. Only the cells in view exist; each is filled when it comes into view.
//
//     <Use template="ListFrame" name="items"> <LongGrid/>
//       <Object name="content"> <Use template="ItemCell" name="cell"/> <Object name="head"> … </Object> </Object>
//     </Use>
//
//     items->Show({{"Weapons", 12}, {"Boots", 3000}}, [](Object& cell, size_t part, size_t index) { … });
//
// It stands beside the ScrollView. "cell" and "head" are models, of the size of all others.
#pragma once

#include "engine/widgets/scroll_view.h"

#include <functional>
#include <map>
#include <string>

class LongGrid final : public Component
{
public:
    struct Part
    {
        std::string title; // none: no head
        size_t count = 0;  // parts without cells are left out
    };
    using Fill = std::function<void(Object& cell, size_t part, size_t index)>;

    static void Describe(TypeBuilder<LongGrid>& type);

    void Show(std::vector<Part> newParts, Fill newFill); // stays where it is scrolled to, as far as that still exists
    void Refresh();                                      // fills what is in view anew
    void ScrollTo(size_t part);

    void OnCreated() override;
    void OnLateFrame() override { ShowWindow(); }

private:
    struct Row
    {
        size_t part = 0, first = 0;
        size_t cells = 0; // 0: a head
        float top = 0, height = 0;
    };

    void ShowWindow();
    void Place(size_t row);
    Object& Take(std::vector<Ref<Object>>& spare, const Object& model);
    void PutAllAway();
    void PutAway(size_t row);

    Ref<Object> cell, head;
    float spacing = 14;
    float left = 0; // of the first column
    std::vector<Part> parts;
    std::vector<Row> rows;
    Fill fill;
    std::map<size_t, std::vector<Ref<Object>>> shown; // by row
    std::vector<Ref<Object>> spareCells, spareHeads;
    Ref<ScrollView> view;
};
