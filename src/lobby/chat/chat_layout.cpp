#include "lobby/chat/chat_layout.h"

#include "core/widgets/ui_button.h"
#include "engine/widgets/group.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "rules/shared/chat_records.h"

namespace {

// A fully transparent image takes the presses without being seen.
void TakePresses(Object& part)
{
    if (!part.Get<HitArea>())
        part.Add<Image>().color = {1, 1, 1, 0};
}

void MakeButton(Object& part)
{
    TakePresses(part);
    if (!part.Get<Button>())
        part.Add<UiButton>().btnType = BtnType::DoNotHidePopup;
}

// Example rows in the template are hidden; the first one of each side becomes the model of all rows.
void MakeRows(Object& content)
{
    // Loops over a copy of the children, because SetParent changes the real list on the way.
    for (const auto& [prefix, model] :
         {std::pair("LeftMessage_", "LeftMessage_Template"), std::pair("RightMessage_", "RightMessage_Template")})
        for (Object* row : std::vector(content.Parent()->Children()))
            if (row->name.starts_with(prefix)) {
                // Once the first row is in Content under the model's name, it is found there, and
                // the rows after it keep their own names.
                if (!content.FindBelow(model))
                    row->name = model;
                row->SetActive(false);
                row->SetParent(&content, Object::Keep::LocalPlace);
            }
}

void MakeScroll(Object& area)
{
    TakePresses(area);
    area.GetOrAdd<ClipArea>();
    if (area.Get<ScrollView>())
        return;
    auto& view = area.Add<ScrollView>();
    // Content must exist by now, so its entry in the table stands before the one that calls this.
    view.content = area.FindBelow("Content")->Get<RectTransform>();
    view.wheel = 0; // ChatMessageList takes the wheel, to move smoothly
}

void MakeInput(Object& bar)
{
    TakePresses(bar);
    if (bar.Get<TextInput>())
        return;
    auto& input = bar.Add<TextInput>();
    input.limit = ChatRules::kLongestText;
    input.restoresOnEscape = false;
    input.editsOn = true;
    input.pressedColor = input.disabledColor = {};
    // Both labels are used unchecked. They must be below the bar already, so the entry for
    // TextViewport comes first.
    input.SetParts(bar.FindBelow("InputText")->Get<Label>(), bar.FindBelow("Placeholder")->Get<Label>());
}

struct Part
{
    const char* name;
    const char* drawn;  // its name in templates that only draw it
    const char* parent; // none: the window
    const char* made;   // the template that replaces a missing part; none: the window does without it
    void (*complete)(Object&);
};
// MessageScroll and InputBar are listed twice. The first entry only gives a drawn part its proper
// name, so that others can name it as their parent, and the second adds the widget once the
// contents are in place. SendButton likewise has to come before SendLabel.
constexpr Part kParts[] = {
    {"Backdrop", nullptr, nullptr, nullptr, MakeButton},
    {"전체_Category", nullptr, nullptr, nullptr, MakeButton},
    {"길드_Category", nullptr, nullptr, nullptr, MakeButton},
    {"귓속말_Category", nullptr, nullptr, nullptr, MakeButton},
    {"Coop_Category", nullptr, nullptr, nullptr, MakeButton},
    {"SelectionIndicator", "파티_Category", nullptr, nullptr, nullptr},
    {"MessageScroll", "MessageViewport_VisualOnly", nullptr, nullptr, nullptr},
    {"Content", nullptr, "MessageScroll", "ChatContent", MakeRows},
    {"MessageScroll", nullptr, nullptr, nullptr, MakeScroll},
    {"EmptyState", nullptr, "MessageScroll", "ChatEmptyState", nullptr},
    {"InputBar", "InputBar_VisualOnly", nullptr, nullptr, nullptr},
    {"TextViewport", nullptr, "InputBar", "ChatTextViewport", nullptr},
    {"InputBar", nullptr, nullptr, nullptr, MakeInput},
    {"PartyChannel", nullptr, "InputBar", nullptr, MakeButton},
    {"ChannelPickerPanel", nullptr, "InputBar", "ChatChannelPicker", nullptr},
    {"SendButton", "EmoticonDecoration", "InputBar", nullptr, MakeButton},
    {"SendLabel", nullptr, "SendButton", "ChatSendLabel", nullptr},
};

} // namespace

void CompleteChatLayout(Object& window)
{
    for (const Part& part : kParts) {
        // Without its parent a part is left out, even if it has a template.
        Object* parent = part.parent ? window.FindBelow(part.parent) : &window;
        if (!parent)
            continue;
        Object* found = parent->FindBelow(part.name);
        if (!found && part.drawn)
            found = parent->FindBelow(part.drawn);
        if (!found && part.made)
            found = Instantiate(part.made, parent).Get();
        if (!found)
            continue;
        // A drawn part takes the proper name here, so EmoticonDecoration becomes SendButton and
        // SendLabel finds its parent.
        found->name = part.name;
        if (part.complete)
            part.complete(*found);
    }
}
