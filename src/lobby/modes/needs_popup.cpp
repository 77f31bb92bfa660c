// Hides a button whose popup doesn't exist: <NeedsPopup popup="Popup_Ranking"/>.
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"

class NeedsPopup final : public Component
{
public:
    static void Describe(TypeBuilder<NeedsPopup>& type) { FIELDS(type, popup); }

    void OnCreated() override { object->SetActive(PopUpManager::CanShow(popup)); }

private:
    PopUpState popup{};
};

const AtStart needsPopup{[] { Types::Add<NeedsPopup>(); }};
