// PopUpManager: opens and closes popups by kind. Each kind is one object, made when it is first shown and kept across
// scenes; the one shown last is in front.
//
//     PopUpManager::ShowPopUp<Popup_Common>()->SetText(…)->SetCallBack_Common(…);
#pragma once

#include "core/pool/singleton_generate.h"
#include "core/popups/ui_popup.h"
#include "engine/time/task.h"

class PopUpManager : public Singleton_Generate<PopUpManager>
{
public:
    static UIPopUp* ShowPopUp(PopUpState state); // none when the kind has no template
    template <class T>
    static T* ShowPopUp() // the kind of the class's name; it has a template, so there is always one
    {
        return &dynamic_cast<T&>(ShowKind(TypeOf<T>()));
    }
    static void HidePopup(PopUpState state);
    static void HideAll(); // those that refuse, too
    // Covers everything while a server is asked: until as many waits have ended as began, or the scene changes. A task
    // holds a NetworkWait instead, which ends with it however that comes about.
    static void Network(bool wait);

    // This part stands for something else than before, while a finger may be on its way to that: nothing in it is
    // pressed until the player has seen it, with no popup above, for as long as it takes to read.
    static void LetRead(Object& part);

    // The back key: closes the front popup, or says that it has to stay. False when none is open.
    static bool ClosePopUp();

    static UIPopUp* GetFrontPopup();            // or none
    static UIPopUp* GetPopup(PopUpState state); // none when it has never been shown
    static bool IsPopupShowing(PopUpState state);
    static bool IsAnyPopupShowing() { return GetFrontPopup(); }
    static Task<> UntilIdle();                        // none is open, and none is about to open
    static Task<> UntilClosed(UIPopUp* popup);        // at once for none
    static std::vector<PopUpState> GetActivePopups(); // in the order in which they were first shown

    static void Release_Resource(); // destroys them all

    void OnCreated() override;

private:
    static UIPopUp& ShowKind(const TypeInfo& type);
    static std::vector<Ref<UIPopUp>>& Popups() { return instance().popups; }

    friend class NetworkWait;

    std::vector<Ref<UIPopUp>> popups;
    int waits = 0;
    int scenes = 0; // changes so far: what began before one doesn't end a later wait
};

//     const NetworkWait wait;
//     const Reply reply = co_await Ask(…);
class NetworkWait
{
public:
    NetworkWait() { PopUpManager::Network(true); }
    ~NetworkWait()
    {
        if (manager && manager->scenes == scene)
            PopUpManager::Network(false);
    }
    NetworkWait(const NetworkWait&) = delete;
    NetworkWait& operator=(const NetworkWait&) = delete;

private:
    Ref<PopUpManager> manager = &PopUpManager::instance();
    int scene = manager->scenes;
};

// Shows the sign of waiting until the task is done: const ApiCallBack done = co_await Waiting(API::BuyTicket(…));
template <class T>
Task<T> Waiting(Task<T> asked)
{
    const NetworkWait wait;
    co_return co_await std::move(asked);
}
