// CheatPanel: what the developers' panels have in common: a list of controls, each a button and, for those that need to
// be told something, a field beside it. A panel is a table:
//
//     std::vector<CheatPanel::Control> Popup_Cheat::Controls()
//     {
//         return {{"Win", &Win}, {"Map object", "MapObjType", &CreateMapObj}, …};
//     }
//
// The panels are opened by the frame-rate label, which only exists in developer mode, and the service refuses their
// calls from anybody else. So only developers read their texts, and those aren't translated.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/time/task.h"
#include "engine/widgets/text_input.h"
#include "session/api/api.h"

class UiCheat final : public Component
{
public:
    static void Describe(TypeBuilder<UiCheat>& type);

    Ref<Label> caption, placeholder;
    Ref<Button> button;
    Ref<TextInput> input;
    Ref<Object> field;
};

class CheatPanel : public UIPopUp
{
public:
    struct Control
    {
        Control(std::string newCaption, std::function<void()> newAct)
            : caption(std::move(newCaption)), act([action = std::move(newAct)](const std::string&) { action(); })
        {
        }
        // `newAct` gets the text of the field, converted to Value; a text that can't be converted does nothing.
        template <class Value>
        Control(std::string newCaption, std::string newHint, void (*newAct)(Value))
            : caption(std::move(newCaption)), hint(std::move(newHint)), act([newAct](const std::string& text) {
                  std::remove_cvref_t<Value> value{};
                  if (ValueText<std::remove_cvref_t<Value>>::Read(text, value))
                      newAct(value);
              })
        {
        }

        std::string caption;
        std::string hint; // of the field; none without one
        std::function<void(const std::string& text)> act;
    };

    static void Describe(TypeBuilder<CheatPanel>& type);

    // Waits for the service behind the overlay, then tells how it went; an empty text says nothing.
    static Task<ApiCallBack> Ask(Task<ApiCallBack> action, std::string done, std::string failed = {});

    void OnCreated() override;

protected:
    virtual std::vector<Control> Controls() = 0;
    virtual bool IsReady() const { return true; } // there is something to change

    static std::string Typed(const TextInput& field); // without the blanks around it

private:
    std::vector<Ref<UiCheat>> controls;
};
