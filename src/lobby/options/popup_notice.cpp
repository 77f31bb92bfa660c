/*
 * Shows what an update brings, together with news fetched from the server. The local text appears
 * at once, cut into sections if it has the expected shape and whole otherwise, while LoadNews
 * fills its own part when the reply arrives. Showing the popup also stores that it was seen, which
 * keeps the step at the lobby's entry from opening it again.
 */
#include "lobby/options/popup_notice.h"

#include "core/local/global.h"
#include "core/platform/links.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/lists.h"
#include "engine/storage/preferences.h"
#include "engine/text/strings.h"
#include "lobby/frame/lobby.h"
#include "lobby/modes/battle_entry.h"
#include "rules/shared/game_language.h"
#include "rules/text/lan.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

namespace {

// The code picks both the video's link and its thumbnail, so the two match. Languages not listed
// share the English one.
std::string VideoCode()
{
    switch (Global::GetLanguage()) {
    case SystemLanguage::Japanese:
        return "JA";
    case SystemLanguage::Korean:
        return "KO";
    case SystemLanguage::Spanish:
        return "ES";
    case SystemLanguage::Vietnamese:
        return "VI";
    case SystemLanguage::ChineseTraditional:
        return "ZH-TW";
    default:
        return "EN";
    }
}

std::string VideoPage()
{
    // Without a page for this code the result is empty, and RefreshContent hides the video card.
    const auto& videos = Links::Get().updateVideos;
    const auto* page = FindValue(videos, VideoCode());
    return page ? *page : "";
}

// The parts of a notice, which empty lines separate.
std::vector<std::string> Blocks(std::string_view notice)
{
    std::vector<std::string> blocks;
    // Starts as true so that the first line opens a block; back() is thus never called on an empty
    // list. Several empty lines in a row separate like one: "A\nB\n\n\nC" gives "A\nB" and "C".
    bool isNew = true;
    for (const std::string_view line : Split(notice, '\n')) {
        if (line.empty()) {
            isNew = true;
            continue;
        }
        if (std::exchange(isNew, false))
            blocks.emplace_back(line);
        else
            blocks.back().append("\n").append(line);
    }
    return blocks;
}

struct Section
{
    std::string title, body;
};

// "A\nB\nC" gives the title "A" and the body "B\nC". A block of a single line becomes a title with
// an empty body.
Section WithTitle(const std::string& block) // the block's first line
{
    const size_t end = block.find('\n');
    return {block.substr(0, end), end == block.npos ? "" : block.substr(end + 1)};
}

// In the player's language, else in English, else in whichever there is.
std::string TextOf(const Shared::Notice& notice)
{
    // Languages form the outer loop, so the player's own wins even if the English text is listed
    // first.
    for (const std::string& language : {OV::Language(), std::string(Shared::GameLanguage::English)})
        for (const Shared::NoticeContent& content : notice.Contents)
            if (Shared::GameLanguage::NormalizeOrOriginal(content.Language) == language)
                return content.Content;
    return notice.Contents.empty() ? "" : notice.Contents.front().Content;
}

Task<> ShowNotice()
{
    // A player who still learns the game needn't know what has changed.
    if (BattleEntry::IsTutorialFinished() && !Popup_Notice::HasSeenCurrentUpdate())
        PopUpManager::ShowPopUp(PopUpState::Popup_Notice);
    co_return;
}

} // namespace

const AtStart popupNotice{[] {
    Types::Add<Popup_Notice>();
    Lobby::AddEntryStep(Lobby::Entry::Notices, ShowNotice);
}};

// ---- Popup_Notice

void Popup_Notice::Describe(TypeBuilder<Popup_Notice>& type)
{
    FIELDS(type, text, news, tNews, videoCard, sectionBody, videoTitle, tTitle, tDeadline, thumbnail, listSections,
           list);
    OPERATIONS(type, OpenUpdateVideo);
}

bool Popup_Notice::HasSeenCurrentUpdate()
{
    // A preference that was never set has to read as unseen, hence the comparison with 1.
    return Preferences::GetInt(UpdateNoticeSeenKey) == 1;
}

void Popup_Notice::OnShown()
{
    RefreshContent();
    Run(LoadNews(), Alive);
    // Marked on showing, not on closing, and flushed at once, so that leaving the game with the
    // popup open still counts as seen.
    if (!HasSeenCurrentUpdate()) {
        Preferences::Set(UpdateNoticeSeenKey, 1);
        Preferences::Flush();
    }
}

// Runs beside the rest of the popup, which doesn't wait for it. If the request fails, the news
// part stays as it was.
Task<> Popup_Notice::LoadNews()
{
    const auto reply = co_await CloudManager::OrvanePost<std::vector<Shared::Notice>>("getnotices");
    if (!reply.result)
        co_return;
    std::string all;
    for (const Shared::Notice& notice : *reply.result)
        all += (all.empty() ? "" : "\n\n") + TextOf(notice);
    tNews->text = ReplaceAll(all, "<br>", "\n");
    news->SetActive(!all.empty());
}

void Popup_Notice::RefreshContent()
{
    videoCard->SetActive(!VideoPage().empty());
    videoTitle->text = ReplaceAll(Lan::Get("Str_NoticeWatchVideo"), "  >", "");
    thumbnail->sprite = Sprites::Find("Textures", "NoticeVideo/Quarrow_Update_1.6.7_" + VideoCode() + "_thumb");
    text->text = ReplaceAll(Lan::Get("Str_NoticeContent"), "<br>", "\n");
    // Reads the blocks back from text, so the text must be set with its line breaks converted
    // before this call.
    RefreshSections();
    // Ends any scrolling under way and lays out the new content before setting the position, which
    // would otherwise be measured against the old height.
    list->Stop();
    LayoutNow(*list->object);
    list->SetVertical(1);
}

// The text of an update has seven blocks; each has its place between the headings that all updates share.
void Popup_Notice::RefreshSections()
{
    const std::vector<std::string> blocks = Blocks(text->text);
    // With any other number of blocks the text is shown whole, so a differently written notice
    // loses nothing. The check also guards the fixed indexes below.
    const bool hasSections = blocks.size() == 7;
    text->object->SetActive(!hasSections);
    sectionBody->SetActive(hasSections);
    if (!hasSections)
        return;
    const std::string events = Lan::Get("Str_NoticeOctober");
    // The order on screen differs from that of the text: blocks 4, 1, 2 with 3, and 5 fill the
    // sections, block 0 is the title and block 6 the deadline.
    const Section sections[] = {{Lan::Get("Str_NoticeFeatures"), Lan::Get("Str_NoticeFeatureSummary")},
                                {events, Lan::Get("Str_NoticeEventSummary")},
                                {Lan::Get("Str_NoticeStages"), "• " + blocks[4]},
                                WithTitle(blocks[1]),
                                {events, blocks[2] + "\n\n" + blocks[3]},
                                WithTitle(blocks[5])};
    tTitle->text = blocks[0];
    for (size_t i = 0; i < std::size(sections); ++i) {
        // at() throws if the template has fewer rows than there are sections.
        UiSimple& row = *listSections.at(i);
        row.SetText(sections[i].title);
        row.SetText2(sections[i].body);
    }
    tDeadline->text = blocks[6];
}

void Popup_Notice::OpenUpdateVideo()
{
    Links::Open(VideoPage());
}
