// What the makers have to say, and what the present update brings. The lobby shows it once by itself, the menu whenever
// the player likes.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"

class Popup_Notice : public UIPopUp
{
public:
    static constexpr const char* UpdateNoticeSeenKey = "Notice.Seen.1.6.7"; // a new one for each new notice

    static void Describe(TypeBuilder<Popup_Notice>& type);

    static bool HasSeenCurrentUpdate();

    void OnShown() override;
    void OpenUpdateVideo();

private:
    void RefreshContent();
    void RefreshSections();
    Task<> LoadNews();

    Ref<Label> text; // the whole notice, when it isn't made of sections
    Ref<Object> news, videoCard, sectionBody;
    Ref<Label> tNews;
    Ref<Label> videoTitle, tTitle, tDeadline;
    Ref<Image> thumbnail;
    std::vector<Ref<UiSimple>> listSections;
    Ref<ScrollView> list;
};
