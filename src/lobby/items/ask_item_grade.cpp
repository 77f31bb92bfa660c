/*
 * Turns the storage popup into a picker of an item grade, from `first` up to `highest`. The picker
 * works with plain ints, so both callbacks cast back to ItemGrade: one shows a grade's name and
 * colour, the other hands on the answer.
 */
#include "lobby/items/ask_item_grade.h"

#include "core/popups/popup_manager.h"
#include "lobby/frame/popup_storage_chuck.h"
#include "rules/items/item_helper.h"
#include "rules/text/lan.h"

void AskItemGrade(const char* question, ItemGrade highest, ItemGrade first, std::function<void(ItemGrade)> action)
{
    auto* picker = PopUpManager::ShowPopUp<Popup_StorageChuck>();
    const auto show = [picker](int grade) {
        const auto chosen = static_cast<ItemGrade>(grade);
        picker->SetUi(ItemHelper::GetItemGradeName(chosen), ItemHelper::GetGradeColor(chosen));
    };
    picker->SetUi(
        Lan::Get(question), static_cast<int>(highest), show,
        [action = std::move(action)](int grade) { action(static_cast<ItemGrade>(grade)); }, static_cast<int>(first));
}
