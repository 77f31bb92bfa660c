/*
 * Drives the chat window as a player would, by taps and typing, against a running service. Lines
 * of others come in through the OV events, and accounts, blocks and renamings are written straight
 * into the service's database. Most of the tests are about timing: what is typed, sent or chosen
 * before an answer must reach the right readers or come back to the right draft. Others watch the
 * list's place while lines arrive. WaitFor is for what depends on the service, Settle for
 * movements that need some frames.
 */
#include "core/config/remote_config.h"
#include "core/local/local_saving.h"
#include "engine/assets/text_asset.h"
#include "engine/device/clipboard.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "lobby/boards/popup_rank_profile.h"
#include "lobby/chat/chat_lobby_entry.h"
#include "lobby/chat/chat_message_row.h"
#include "lobby/chat/chat_popup_controller.h"
#include "lobby/chat/chat_translation.h"
#include "lobby_player.h"
#include "rules/heroes/hero_helper.h"
#include "session/chat/chat_local_block.h"
#include "session/chat/game_chat_session.h"
#include "session/ov/ov.h"

using Texts = std::vector<std::string>;

// A player with the chat open on a real service. Others speak as its stream would bring it.
class ChatWindow : public LobbyPlayer
{
protected:
    static constexpr PopUpState kChat = PopUpState::Popup_Chatting;

    void SetUp() override
    {
        SignIn();
        OpenChat();
    }
    // The toggle is held outside the fixture, so a test could otherwise pass its state on to the
    // next.
    void TearDown() override { GameChatSession::ResetFeatureToggle(); }

    // Also used to open the window again after HideUI. The frame after IsReady lets the window
    // take in what the session has got.
    static void OpenChat()
    {
        Open(kChat);
        WaitFor(GameChatSession::IsReady);
        Loop::Step();
    }
    static ChatPopupController& Chat() { return dynamic_cast<ChatPopupController&>(*PopUpManager::GetPopup(kChat)); }

    // What others say, all in one frame.
    void Hear(int count, const std::string& text = "line")
    {
        for (int i = 0; i < count; ++i)
            OV::OnChatMessage.Raise({.Channel = "global",
                                     .Uid = "other",
                                     .Nickname = "Friend",
                                     .Text = text + " " + std::to_string(++heard),
                                     .UnixMs = 1'000'000 + heard,
                                     .GlobalChannelNumber = GameChatSession::CurrentGlobalChannelNumber(),
                                     .SourceLanguage = "English",
                                     .GuildId = ""});
        Loop::Step();
        Loop::Step();
    }
    // Comes by the event alone, without a row in the service's database; the player himself is the
    // receiver.
    static void CatWhispers(const char* messageId)
    {
        OV::OnWhisperMessage_Game.Raise({.MessageId = messageId,
                                         .FromUid = "uid-Cat",
                                         .FromNickname = "Cat",
                                         .ToUid = OV::UserId(),
                                         .ToNickname = OV::Nickname(),
                                         .Text = "here I am",
                                         .UnixMs = Time::UtcMilliseconds(),
                                         .SourceLanguage = ""});
    }
    // One bound name fills three columns: "Bee" gets the id uid-Bee and is both identity and
    // nickname. The service has no part in it, so a player can appear in the middle of a test.
    void AddPlayers(const std::vector<std::string>& names) const
    {
        for (const std::string& name : names)
            Database(folder / "service.db")
                .Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES ('uid-' || ?1, 1, ?1, ?1, '')",
                    name);
    }
    // Reads the labels and not the session's messages, so a blocked line counts with the text that
    // stands in its place.
    static Texts Shown()
    {
        Texts texts;
        for (const ChatMessageRow* row : In(kChat, "Content").AllBelow<ChatMessageRow>())
            texts.push_back(row->object->FindBelow("Message")->Get<Label>()->text);
        return texts;
    }
    static ScrollView& List() { return *In(kChat, "MessageScroll").Get<ScrollView>(); }
    // Vertical is the share of the overflow that lies below the view, 0 at the end. With an
    // overflow of 2000 and a share of 0.25, 500 are hidden.
    static float HiddenBelow() { return List().Vertical() * List().Overflow().y; }
    // Pulls the content down by 500 to bring older lines into view. Without the click the list
    // would glide on, and places measured afterwards would not hold still.
    void ReadBack()
    {
        Player::Drag(Middle(), Middle() - Vec2{0, 500});
        Player::Click(Middle()); // stops the list
        Loop::Step();
    }
    // Enough frames for the list to finish gliding. It is no substitute for waiting on an answer.
    static void Settle()
    {
        for (int i = 0; i < 40; ++i)
            Loop::Step();
    }
    static Vec2 Middle() { return In(kChat, "MessageScroll").Get<RectTransform>()->WorldBounds().Center(); }
    // Rows count from the oldest one there, so the number of a line falls by one for each line
    // dropped before it.
    static float HeightOf(size_t row)
    {
        return In(kChat, "Content").AllBelow<ChatMessageRow>()[row]->object->Position().y;
    }

    // Sets the name and clicks by code, so the picker with the search field need not be open.
    static void LookFor(const std::string& name)
    {
        In(kChat, "search").GetBelow<TextInput>()->Set(name);
        In(kChat, "btSearch").Get<Button>()->Click();
    }

    static TextInput& Input() { return *In(kChat, "InputBar").Get<TextInput>(); }
    // The tap gives the field the focus. A test that calls Player::Type alone relies on the field
    // having it already.
    static void Type(const std::string& text)
    {
        Tap(kChat, "TextViewport");
        Player::Type(text);
    }

    // Goes on counting through a whole test, so no two lines from Hear are alike.
    int heard = 0;
};

TEST_F(ChatWindow, SendsWhatIsTyped)
{
    EXPECT_FALSE(In(kChat, "SendButton").Get<Button>()->interactable);
    // Brackets that could begin markup become square ones and the line break becomes a space while
    // he types. The outer spaces stay in the field and are cut off only when the line is sent.
    Type("  <b>안녕\n하세요  ");
    EXPECT_EQ(Input().Text(), "  [b]안녕 하세요  ");
    Player::Strike(Key::Enter);
    Player::Type(" and on");                                                 // before the answer
    WaitFor([] { return Input().Text() == " and on" && !Shown().empty(); }); // the line may come before the answer
    Settle();
    EXPECT_EQ(Shown(), Texts{"[b]안녕 하세요"});
    EXPECT_EQ(Input().Text(), " and on");
    EXPECT_TRUE(Input().IsFocused());

    // The send button is pressed in the middle of a syllable.
    Player::Do({.kind = InputEvent::Kind::Composing, .text = "녀"});
    // The syllable still being composed belongs to the line: " and on" and 녀 go out as "and on녀".
    Tap(kChat, "SendButton");
    WaitFor([] { return Input().Text().empty() && Shown().size() == 2; });
    Settle();
    EXPECT_EQ(Shown().back(), "and on녀");
    // This time the unfinished syllable is all there is, and it must be enough to send. Afterwards
    // it may not turn up again in the emptied field.
    Player::Do({.kind = InputEvent::Kind::Composing, .text = "네"});
    Tap(kChat, "SendButton");
    WaitFor([] { return Input().Text().empty() && Shown().size() == 3; });
    Settle();
    EXPECT_EQ(Shown().back(), "네");
    EXPECT_EQ(Input().Text(), "");
    EXPECT_TRUE(Input().IsFocused());
}

TEST_F(ChatWindow, EachLineGoesOutByItselfOrComesBack)
{
    Tap(kChat, "TextViewport");
    for (const char* line : {"one", "two", "three", "four", "five", "six", "seven"}) { // two more than he may say
        Player::Type(line);
        Player::Strike(Key::Enter);
    }
    Player::Type("or so");
    // Five lines pass and two are refused. Those come back in their order, ahead of what he has
    // typed since, joined by spaces: "six", "seven" and "or so".
    WaitFor([] { return Input().Text() == "six seven or so"; });
    Settle();
    EXPECT_EQ(Shown(), (Texts{"one", "two", "three", "four", "five"}));
}

TEST_F(ChatWindow, ALetterNeverGoesToSomebodyElse)
{
    Tap(kChat, "Coop_Category");
    Type("to partners");
    Player::Strike(Key::Enter);
    Player::Type("only");
    Player::Strike(Key::Enter);
    Player::Type("and not to all");
    // Leaves the tab while two lines are on their way and a third is unsent. The two must still go
    // to the partners, and the draft may not stand in the field of the open channel.
    Tap(kChat, "전체_Category");
    EXPECT_EQ(Input().Text(), "");
    EXPECT_TRUE(Shown().empty());

    Tap(kChat, "Coop_Category");
    WaitFor([] { return Shown() == Texts{"to partners", "only"}; });
    // A draft for the partners again, but the window opens on the global tab the next time, so the
    // field has to be empty there. A draft for the global tab, as below, is still there after
    // closing.
    Type("again");
    Chat().HideUI();
    OpenChat();
    EXPECT_EQ(Chat().Channel(), VisibleChannel::Global);
    EXPECT_EQ(Input().Text(), "");

    Type("kept");
    Chat().HideUI();
    OpenChat();
    EXPECT_EQ(Input().Text(), "kept");
}

TEST_F(ChatWindow, FollowsNewLinesAtItsEndOnly)
{
    Hear(40);
    Settle();
    EXPECT_EQ(Shown().size(), 40u);
    // Less than 2 counts as being at the end, which leaves room for rounding.
    EXPECT_LT(HiddenBelow(), 2);
    Hear(1);
    EXPECT_GT(HiddenBelow(), 2); // the list is still on its way to the new line
    Settle();
    EXPECT_LT(HiddenBelow(), 2);
    EXPECT_FALSE(IsShown(kChat, "NewMessagesButton"));

    ReadBack();
    // He has scrolled up, so new lines must be added below without moving those he is reading; the
    // button counts them instead.
    const float place = HeightOf(20);
    Hear(3);
    Settle();
    EXPECT_NEAR(HeightOf(20), place, 0.5f);
    EXPECT_EQ(In(kChat, "NewMessagesButton").GetBelow<Label>()->text, Format(Lan::Get("Str_ChatNewMessages"), 3));

    // The oldest lines go, one for each that comes.
    Hear(460);
    // 40 + 1 + 3 + 460 make 504 lines, more than the 500 that are kept, so from here each new line
    // drops the oldest. After five more, the line of row 30 is row 25 and must be at the same
    // height. Unread are 3 + 460 + 5 = 468, shown as 99+.
    const float after = HeightOf(30);
    Hear(5);
    Settle();
    EXPECT_EQ(Shown().size(), 500u);
    EXPECT_NEAR(HeightOf(25), after, 0.5f);
    EXPECT_EQ(In(kChat, "NewMessagesButton").GetBelow<Label>()->text, Format(Lan::Get("Str_ChatNewMessages"), "99+"));

    Tap(kChat, "NewMessagesButton");
    Settle();
    EXPECT_LT(HiddenBelow(), 2);
    EXPECT_FALSE(IsShown(kChat, "NewMessagesButton"));

    // While the window is closed, so many come that none of those he knew is left.
    ReadBack();
    Chat().HideUI();
    // 600 is more than the 500 kept, so the line he was reading at is gone and cannot mark his
    // place. The window must still not jump to the end as if he had read everything.
    Hear(600);
    OpenChat();
    Settle();
    EXPECT_GT(HiddenBelow(), 2);
    EXPECT_TRUE(IsShown(kChat, "NewMessagesButton"));
}

TEST_F(ChatWindow, ABlockLeavesThePlaceWhereHeReads)
{
    Hear(40);
    Settle();
    ReadBack();
    // Blocking changes the text of the lines on show, and the distance to the end has to survive
    // that. It must be large beforehand, or a jump to the end could pass for staying.
    const float hidden = HiddenBelow();
    ASSERT_GT(hidden, 200);
    ChatLocalBlock_Game::Set("other", "Friend", true);
    Settle();
    EXPECT_EQ(Shown().back(), Lan::Get("Str_ChatBlocked"));
    EXPECT_NEAR(HiddenBelow(), hidden, 1);
    // The block is kept outside the window, so it is taken back here.
    ChatLocalBlock_Game::Set("other", "Friend", false);
}

TEST_F(ChatWindow, WhoIsMutedOnHisCardIsSilentAtOnce)
{
    Hear(1);
    constexpr PopUpState kCard = PopUpState::Popup_RankProfile;
    Open(kCard);
    // Beyond the hero only the name is filled in, so the mute has to find the speaker by his
    // nickname.
    RankData rival;
    rival.h = HeroHelper::First_Hero;
    rival.n = "Friend";
    auto& card = dynamic_cast<Popup_RankProfile&>(*PopUpManager::GetPopup(kCard));
    card.SetUi(rival);
    Tap(kCard, "mute");
    Settle();
    // No new line comes after the tap: both the preview and the rows already there have to change
    // by themselves.
    EXPECT_EQ(GameChatSession::PreviewText(), "Friend  " + Lan::Get("Str_ChatBlocked"));
    EXPECT_EQ(Shown(), Texts{Lan::Get("Str_ChatBlocked")});
    // The second tap lifts the mute and the old text returns, so muting hides a line and does not
    // overwrite it.
    Tap(kCard, "mute");
    Settle();
    EXPECT_EQ(Shown(), Texts{"line 1"});
    rival.n = OV::Nickname();
    card.SetUi(rival);
    EXPECT_FALSE(IsShown(kCard, "mute")) << "nobody mutes himself";
}

TEST_F(ChatWindow, ANewTabBeginsAtItsEndWithNothingUnread)
{
    Hear(40);
    Settle();
    ReadBack();
    // Going to another tab and back gives up the place he had scrolled to: the list is at its end
    // again and nothing counts as unread.
    Tap(kChat, "Coop_Category");
    EXPECT_TRUE(Shown().empty());
    EXPECT_TRUE(IsShown(kChat, "EmptyState"));
    Tap(kChat, "전체_Category");
    EXPECT_EQ(Shown().size(), 40u);
    EXPECT_LT(HiddenBelow(), 2);
    EXPECT_FALSE(IsShown(kChat, "NewMessagesButton"));
}

TEST_F(ChatWindow, TheWheelMovesTheListSmoothly)
{
    Hear(40);
    Settle();
    Player::Do({.kind = InputEvent::Kind::Move, .place = Middle()});
    Player::Do({.kind = InputEvent::Kind::Wheel, .place = {0, 2}});
    Player::Do({.kind = InputEvent::Kind::Wheel, .place = {0, 1}});
    // Measured right after the wheel's events, when the list has covered only a part of the way.
    const float soon = HiddenBelow();
    Hear(1); // the wheel's turn goes on
    Settle();
    EXPECT_GT(soon, 0);
    EXPECT_LT(soon, 330);
    // Three steps of the wheel, 2 + 1, at 110 each make 330 from the end. The new line comes in
    // below during the movement and adds its own height and 16 more; it may neither stop the
    // movement nor pull the list to the end.
    EXPECT_NEAR(HiddenBelow(), 330 + LocalRect(*In(kChat, "Content").Children().back()).Size().y + 16, 2);
}

TEST_F(ChatWindow, ACodeInALineIsCopiedByATap)
{
    Hear(1, "room 131234 is open");
    Settle();
    const RectTransform& line =
        *In(kChat, "Content").GetBelow<ChatMessageRow>()->object->FindBelow("Message")->Get<RectTransform>();
    Clipboard::Set("before");
    // 20 from the left edge lies on the word "room", which copies nothing; 150 lies on the number.
    // The clipboard is set beforehand to tell the two apart.
    Player::Click(line.WorldBounds().min + Vec2{20, 20});
    EXPECT_EQ(Clipboard::Get(), "before");
    Player::Click(line.WorldBounds().min + Vec2{150, 20});
    EXPECT_EQ(Clipboard::Get(), "131234");
    EXPECT_EQ(Toast(), Lan::Get("Str_RoomCodeCopied"));
}

// The service has no translator, whatever the configuration says.
TEST_F(ChatWindow, NobodyAsksForATranslatorTwice)
{
    Wait(RemoteConfig::Download());
    Hear(2);
    Settle();
    // One button for each line. A button for translating would raise the count, and the service
    // has not offered a translator yet.
    EXPECT_EQ(In(kChat, "Content").AllBelow<Button>(true).size(), 2u); // the faces

    RemoteConfig::SetSource([]() -> Task<RemoteConfig::Reply> { // a configuration that promises a translator
        std::string text = ReadTextAsset("texts/RemoteConfig.json").value_or("");
        constexpr std::string_view kNone = "\"ChatTranslation\": false";
        // Turns one switch in the text of the game's own configuration. The spelling has to match
        // the asset exactly: if it is not found, replace throws for the position npos.
        text.replace(text.find(kNone), kNone.size(), "\"ChatTranslation\": true");
        co_return RemoteConfig::Reply{200, text};
    });
    Wait(RemoteConfig::Download());
    // Raised by hand so that lines already on show look again whether they can be translated.
    ChatTranslation::Changed.Raise();
    Settle();
    Tap(kChat, "TranslateButton");
    WaitFor([] { return Toast() == Lan::Get("Str_TranslationFailed"); });
    Settle();
    EXPECT_FALSE(IsShown(kChat, "TranslateButton"));
    // After the one failure a new line must come without the button too: three lines, three faces.
    Hear(1);
    EXPECT_EQ(Shown().size(), 3u);
    EXPECT_EQ(In(kChat, "Content").AllBelow<Button>(true).size(), 3u); // the faces
}

TEST_F(ChatWindow, ListsTheChannels)
{
    Type("half a li");
    Tap(kChat, "PartyChannel");
    Player::Click(
        In(kChat, "PartyChannel").Get<RectTransform>()->WorldBounds().Center()); // too quick to close it again
    EXPECT_FALSE(Input().IsFocused()) << "the back key would only end the typing";
    // The list of channels is complete with five rows; clicking before that could hit nothing.
    WaitFor([] { return In(kChat, "ChannelPickerPanel").AllBelow<UiSimple>(true).size() == 5; });
    Settle();
    const std::vector<UiSimple*> rows = In(kChat, "ChannelPickerPanel").AllBelow<UiSimple>(true);
    EXPECT_EQ(rows[0]->text2->text, "1/300");
    EXPECT_FALSE(rows[0]->object->Get<Button>()->interactable); // the channel that he is in
    const Rect row = rows[2]->object->Get<RectTransform>()->WorldBounds();
    // Just below the third row. A click that falls between rows may not go through the panel to
    // the field beneath, which would take the focus.
    Player::Click({row.Center().x, row.min.y - 5}); // between two rows
    EXPECT_FALSE(Input().IsFocused());
    Tap(*rows[2]->object);
    Tap(kChat, "TextViewport");
    // The draft moves along to the new channel: "half a li" and "ne" become one line. Both lines
    // are sent before the change is confirmed and must arrive in channel 3, the one he chose.
    Player::Type("ne"); // on the way there
    Player::Strike(Key::Enter);
    Player::Type("and one more");
    Player::Strike(Key::Enter);
    WaitFor([] { return Shown() == Texts{"half a line", "and one more"}; });
    EXPECT_EQ(GameChatSession::CurrentGlobalChannelNumber(), 3);
    EXPECT_FALSE(IsShown(kChat, "ChannelPickerPanel"));
    EXPECT_EQ(In(kChat, "PartyLabel").Get<Label>()->text, Format(Lan::Get("Str_ChatChannel"), 3) + " ▼");
}

// A template of the window without list, input and rows is enough to show it.
TEST_F(ChatWindow, APictureOfTheWindowIsEnough)
{
    // Drops the window that SetUp has opened, so that the next opening builds it from the template
    // defined here.
    PopUpManager::Release_Resource();
    // Has neither MessageScroll, Content, TextViewport nor SendButton, yet the helpers find them
    // by these names afterwards: the controller has to make them out of the pictures that are
    // there.
    Templates::Define("Popup_Chatting", R"xml(
        <Object name="Popup_Chatting" rect="stretch"> <ChatPopupController/>
          <Object name="Title" rect="top 500x100"> <Label/> </Object>
          <Object name="전체_Category" rect="topleft 200x100"> <Object name="Label" rect="stretch"> <Label/> </Object> </Object>
          <Object name="MessageViewport_VisualOnly" rect="center 900x1000">
            <Object name="LeftMessage_1" rect="top-stretch x92"> <Object name="Message" rect="left 400x40"> <Label/> </Object> </Object>
            <Object name="RightMessage_1" rect="top-stretch x92"> <Object name="Message" rect="right 400x40"> <Label/> </Object> </Object>
            <Object name="RightMessage_2" rect="top-stretch x92"/>
          </Object>
          <Object name="InputBar_VisualOnly" rect="bottom 900x100"> <Image/>
            <Object name="EmoticonDecoration" rect="right 150x100"> <Image/> </Object>
          </Object>
        </Object>)xml");
    OpenChat();
    Type("it works");
    Tap(kChat, "SendButton");
    WaitFor([] { return Shown() == Texts{"it works"}; });
    // The window goes before its template is forgotten, so the next one opened is built from the
    // usual template again.
    PopUpManager::Release_Resource();
    Templates::ForgetDefined();
}

TEST_F(ChatWindow, TheLobbyShowsTheNewestLineAndTheWayIn)
{
    Chat().HideUI();
    // The entry is told by a path which object it has to hang under, here its sibling, the
    // mission.
    Templates::Define("Entry", R"xml(
        <Object><Canvas/><Object name="mission" rect="top 800x160 0,-100"/>
          <Use template="ChatLobbyEntry" name="chat" guideMission="../mission"/></Object>)xml");
    Object& root = *Instantiate("Entry");
    Object &mission = *root.Find("mission"), &entry = *root.Find("chat");
    Hear(1);
    EXPECT_EQ(entry.Find("label")->Get<Label>()->text, "Friend  line 1");
    const Rect below = entry.Get<RectTransform>()->WorldBounds();
    // It hangs 8 below the mission and takes over its width of 800. When the mission is hidden,
    // the entry moves up to where the top of the mission was, so no gap remains.
    EXPECT_EQ(below.max.y, mission.Get<RectTransform>()->WorldBounds().min.y - 8);
    EXPECT_EQ(below.Size(), (Vec2{800, 100}));
    mission.SetActive(false);
    Loop::Step();
    EXPECT_EQ(entry.Get<RectTransform>()->WorldBounds().max.y, mission.Get<RectTransform>()->WorldBounds().max.y);

    Tap(entry);
    EXPECT_TRUE(IsOpen(kChat));
    // Switching the chat off closes the open window and folds the entry to no height. The second
    // call switches it on again and leaves the option as it was found.
    LocalSaving::GetOption().ChangeChat();
    Loop::Step();
    EXPECT_FALSE(IsOpen(kChat));
    EXPECT_EQ(entry.Get<RectTransform>()->Size().y, 0);
    LocalSaving::GetOption().ChangeChat();
    Loop::Step();
    EXPECT_EQ(entry.Get<RectTransform>()->Size().y, 100);
}

TEST_F(ChatWindow, FindsAPartnerByHisNameAndListsAll)
{
    AddPlayers({"Ant"});
    Tap(kChat, "귓속말_Category");
    // Takes the way of a finger: opens the picker, waits until the field answers to input and
    // clicks near its corner, since the edge has to give the focus as well as the middle.
    const auto whisperTo = [](const std::string& name) {
        Tap(kChat, "PartyChannel");
        TextInput& field = *In(kChat, "search").GetBelow<TextInput>();
        WaitFor([&] { return field.Answers(); });
        field.Set("");
        Player::Click(field.object->Parent()->Get<RectTransform>()->WorldBounds().min + Vec2{8, 8}); // on its edge
        Player::Type(name);
        Tap(kChat, "btSearch");
        Settle();
    };
    whisperTo("Bee");
    WaitFor([] { return Toast() == Lan::Get("Str_Friend_SearchEmpty"); });
    // Bee exists only from now on, after the search for her has failed. The line can arrive only
    // if sending it looks the name up once more.
    AddPlayers({"Bee"});
    Type("there you are");
    Player::Strike(Key::Enter);
    WaitFor([] { return Shown() == Texts{"there you are"}; });
    // Both are submitted within one frame and the window is closed right after. All three lines
    // must still reach the session, in their order.
    for (const char* line : {"dear Bee", "how are you?"}) { // faster than any answer
        Input().Set(line);
        Input().Submitted.Raise(line);
    }
    Chat().HideUI();
    WaitFor([] { return GameChatSession::GetSelectedWhisperMessages_Game().size() == 3; });
    OpenChat();
    Tap(kChat, "귓속말_Category");
    Type("and another thing"); // at once: nothing has to be loaded
    EXPECT_EQ(Input().Text(), "and another thing");
    EXPECT_EQ(Shown(), (Texts{"there you are", "dear Bee", "how are you?"}));
    // The draft for Bee has to stay with Bee: Ant's field is empty, and the words are there again
    // when Bee is chosen from the list below.
    whisperTo("Ant");
    WaitFor(GameChatSession::CanSendSelectedWhisper_Game);
    EXPECT_EQ(Input().Text(), "");
    EXPECT_TRUE(Shown().empty());
    EXPECT_FALSE(IsShown(kChat, "ChannelPickerPanel"));

    // Somebody writes while the list is open.
    const auto listed = [] { return In(kChat, "ChannelPickerPanel").AllBelow<UiSimple>(true); };
    const auto place = [] { return In(kChat, "search").Get<RectTransform>()->WorldBounds(); };
    Tap(kChat, "PartyChannel");
    WaitFor([&] { return listed().size() == 2; });
    const Rect before = place();
    // The list grows from two rows to three while it is open, and the search field has to keep its
    // place.
    CatWhispers("1000000");
    Settle();
    EXPECT_EQ(listed().size(), 3u);
    EXPECT_EQ(place().Center(), before.Center()) << "a finger may be on its way to the field";

    Tap(*listed()[1]->object);
    EXPECT_EQ(Chat().Readers().nickname, "Bee");
    EXPECT_EQ(Input().Text(), "and another thing");
}

TEST_F(ChatWindow, WhoIsBlockedNoMoreLearnsItWhenHeLooks)
{
    AddPlayers({"Bee"});
    // The one ? in each statement is filled with the player's own id.
    const auto block = [this](const char* change) { Database(folder / "service.db").Do(change, OV::UserId()); };
    Chat().OpenWhisper("uid-Bee", "Bee");
    WaitFor(GameChatSession::CanSendSelectedWhisper_Game);
    // Written into the database behind the game's back, so the game learns of the block only from
    // the answer to his line.
    block("INSERT INTO whisper_block (blocker, blocked) VALUES ('uid-Bee', ?)");
    // As long as a line may be. When it is refused it comes back and stands before "hello?", and
    // although both together exceed the limit, nothing may be cut off.
    const std::string longest(GameChatSession::MaxMessageTextLength, 'o');
    Type(longest);
    Player::Strike(Key::Enter);
    WaitFor([] { return Toast() == Lan::Get("Str_ChatWhisperBlocked"); });
    Player::Type("hello?");
    EXPECT_EQ(Input().Text(), longest + " hello?");
    Input().Set("");
    block("DELETE FROM whisper_block WHERE blocked = ?");
    Tap(kChat, "전체_Category");
    // Coming back to the tab asks the service anew. The line is submitted before that answer, so
    // the old refusal may not hold it back.
    Chat().SelectChannel(VisibleChannel::Whisper);
    Input().Set("hello again"); // before any answer
    Input().Submitted.Raise("hello again");
    WaitFor([] { return Shown() == Texts{"hello again"}; });
}

// He chooses, writes and goes on before any answer.
TEST_F(ChatWindow, ALineIsReadByThoseForWhomItWasWritten)
{
    AddPlayers({"Bee", "Ant"});
    const auto select = [](VisibleChannel tab) { return [tab] { Chat().SelectChannel(tab); }; };
    const auto whisper = [](std::string name) { return [name] { Chat().OpenWhisper("uid-" + name, name); }; };
    const auto lookFor = [](std::string name) { return [name] { LookFor(name); }; };
    // Each act is a choice of readers. Those marked false are names or ids that the service does
    // not know, so their lines have to come back.
    const struct
    {
        std::function<void()> choose;
        std::string readers; // as the button beside the field names them
        bool exist = true;
    } acts[] = {
        {whisper("Bee"), "Bee ▼"},
        {select(VisibleChannel::Global), Format(Lan::Get("Str_ChatChannel"), 1) + " ▼"},
        {lookFor("Ant"), "Ant ▼"},
        {lookFor("Nobody"), "Nobody ▼", false},
        {select(VisibleChannel::Coop), Lan::Get("Str_ChatCoopRecruitment")},
        {whisper("Gone"), "Gone ▼", false},
    };
    const auto named = [] { return In(kChat, "PartyLabel").Get<Label>()->text; };
    for (const auto& [choose, readers, exist] : acts) {
        // Nothing is waited for between the acts. Each choice must at once show its readers and an
        // empty field; then one line is submitted and "more" is left as a draft, while earlier
        // choices are still without an answer.
        choose();
        EXPECT_EQ(named(), readers);
        EXPECT_EQ(Input().Text(), "");
        Input().Set("for " + readers);
        Input().Submitted.Raise(Input().Text());
        Input().Set("more");
    }
    WaitFor([] { return Input().Text() == "for Gone ▼ more"; }); // the last one
    EXPECT_EQ(named(), "Gone ▼");
    // The reader is the one of the two in a whisper who did not send it. Just two rows may exist,
    // for Bee and for Ant, which shows that no line went to the readers chosen after it.
    EXPECT_EQ(Database(folder / "service.db")
                  .Get<std::string>("SELECT group_concat(nickname || ' reads ' || text) FROM whisper "
                                    "JOIN account ON account.id IN (low, high) AND account.id <> sender"),
              "Bee reads for Bee ▼,Ant reads for Ant ▼");
    // A second round over the same readers: where the line went out, the draft is "more"; where
    // nobody was found, the line has come back before it, as in "for Nobody ▼ more".
    for (const auto& [choose, readers, exist] : acts) {
        choose();
        EXPECT_EQ(Input().Text(), exist ? "more" : "for " + readers + " more");
        WaitFor([&, line = "for " + readers] { return !exist || Shown() == Texts{line}; });
    }
}

TEST_F(ChatWindow, ADraftWaitsForThePlayerAndNotForHisName)
{
    AddPlayers({"Bee", "Ant"});
    const auto waitUntilFound = [](const char* id) { WaitFor([id] { return Chat().Readers().id == id; }); };
    // There is no Bea, so the line comes back with a space behind it and waits under the wrong
    // name. Once the right name is found, the draft goes over to that player and typing continues
    // it.
    LookFor("Bea"); // mistyped
    Type("dear Bee");
    Player::Strike(Key::Enter);
    WaitFor([] { return Input().Text() == "dear Bee " && Chat().Readers().isNobody; });
    EXPECT_EQ(Toast(), Lan::Get("Str_Friend_SearchEmpty"));
    LookFor("Bee");
    waitUntilFound("uid-Bee");
    Player::Type("and Ann");
    EXPECT_EQ(Input().Text(), "dear Bee and Ann");

    // The names change hands: uid-Bee is now called Cow and uid-Ant is called Bee. The draft has
    // to follow the id, so the search for Bee finds Ant with an empty field.
    Database file(folder / "service.db");
    file.Do("UPDATE account SET nickname = 'Cow' WHERE id = 'uid-Bee'");
    file.Do("UPDATE account SET nickname = 'Bee' WHERE id = 'uid-Ant'");
    LookFor("Bee");
    waitUntilFound("uid-Ant");
    EXPECT_EQ(Input().Text(), "");
    Input().Set("dear Ant");
    LookFor("Cow");
    // Written while the search is still running. Cow turns out to be uid-Bee, so the words are
    // joined to the draft kept for that id, and "dear Ant" stays with Ant.
    Input().Set("how are you?"); // before he is found
    waitUntilFound("uid-Bee");
    EXPECT_EQ(Input().Text(), "dear Bee and Ann how are you?");
}

TEST_F(ChatWindow, ANewWhisperIsReadWhereItsTabCountsIt)
{
    AddPlayers({"Cat"});
    // The whisper arrives while the global tab is open, and no partner has been chosen yet.
    // Opening the whisper tab, even straight after sending a line elsewhere, has to select the one
    // who wrote.
    CatWhispers("1");
    Type("bye");
    Player::Strike(Key::Enter);
    Player::Click(In(kChat, "귓속말_Category").Get<RectTransform>()->WorldBounds().Center());
    WaitFor([] { return GameChatSession::SelectedWhisperTargetNickname_Game() == "Cat"; });
}

TEST_F(ChatWindow, TheGuildsWindowTellsLinesApart)
{
    PopUpManager::ShowPopUp(PopUpState::Popup_GuildChat)->ShowExample();
    Texts shown;
    for (const Label* line : In(PopUpState::Popup_GuildChat, "content").AllBelow<Label>(true))
        shown.push_back(line->text);
    // Four kinds of line, told apart by colour: another member's, his own, a notice of attendance
    // and a gift. The first two carry a name and a small grey time, the others are bare notices.
    EXPECT_EQ(
        shown,
        (Texts{"<color=#C0BCBC>초록모자</color> : 내일 던전 갈 사람? <size=70%><color=#888888>23:59</color></size>",
               "<color=#DABE73>Me</color> : Count me in <size=70%><color=#888888>23:59</color></size>",
               "<color=#A8D8A8>초록모자 님이 출석했습니다.</color>",
               "<color=#FFD700>★ 초록모자 님의 선물! ★</color>"}));
}
