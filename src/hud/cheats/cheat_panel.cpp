/*
 * Turns the table from Controls() into rows once, when the panel is created. A click then asks
 * IsReady(), reads the row's field through Typed() and hands the text to the control's action.
 * Ask() serves those actions that wait for the service.
 */
#include "hud/cheats/cheat_panel.h"

#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/widgets/show_rows.h"

void UiCheat::Describe(TypeBuilder<UiCheat>& type)
{
    FIELDS(type, caption, placeholder, button, input, field);
}

void CheatPanel::Describe(TypeBuilder<CheatPanel>& type)
{
    FIELDS(type, controls);
}

void CheatPanel::OnCreated()
{
    UIPopUp::OnCreated();
    ShowRows(controls, Controls(), [this](UiCheat& row, const Control& control) {
        row.caption->text = control.caption;
        row.placeholder->text = control.hint;
        row.field->SetActive(!control.hint.empty());
        // `act` is copied because the table is gone by the time of a click; the input is held by
        // reference, so that the click reads what stands there then.
        row.button->SetAction([this, &input = *row.input, act = control.act] {
            if (IsReady())
                act(Typed(input));
        });
    });
}

std::string CheatPanel::Typed(const TextInput& field)
{
    const std::string& text = field.Text();
    const size_t begin = text.find_first_not_of(' ');
    // "  42 " has its first character at 2 and its last at 3, so 2 characters are taken.
    return begin == std::string::npos ? "" : text.substr(begin, text.find_last_not_of(' ') + 1 - begin);
}

Task<ApiCallBack> CheatPanel::Ask(Task<ApiCallBack> action, std::string done, std::string failed)
{
    ApiCallBack answer;
    {
        // The overlay lasts as long as this block, so it is gone before the toast appears.
        const NetworkWait wait;
        answer = co_await action;
    }
    if (const std::string& text = answer.success ? done : failed; !text.empty())
        ToastManager::SetText(text);
    co_return answer;
}

const AtStart cheatControl{[] { Types::Add<UiCheat>(); }};
