// UIPopUp: the base of every popup. A kind is a template of the kind's name and, where it needs one, a class:
//
//     class Popup_Union : public UIPopUp
//     {
//     public:
//         static void Describe(TypeBuilder<Popup_Union>& type);     // its own fields and operations
//         void OnShown() override;                                  // fills it, each time it opens
//         void OnHidden() override;                                 // ends what OnShown began
//     };
//
// `game --popup Popup_Union --screenshot union.png --lan Korean` shows it without a way through the game. A popup that
// its caller fills overrides ShowExample for that.
//
// The template is <Use template="PopupFrame" name="Popup_Union" title="Str_Union"> <Popup_Union/> … </Use>; its close
// button calls HideUI. The class is registered where it lives:
//
//     const AtStart popupUnion{[] { Types::Add<Popup_Union>(); }};
#pragma once

#include "core/widgets/base_component.h"
#include "engine/time/tween.h"

#include <functional>

enum class PopUpState : int32_t; // popup_state.h names them

class UIPopUp : public BaseComponent
{
public:
    using DescribedBase = UIPopUp; // of all kinds
    static void Describe(TypeBuilder<UIPopUp>& type);

    virtual void ShowUI();             // to the front; an open one plays its opening again
    virtual void HideUI() { Close(); } // kinds may refuse, as while a purchase runs
    virtual void CloseByBackKey() { HideUI(); }
    virtual void OnShown() {}        // it is open, and has to be filled
    virtual void OnAnimFinished() {} // the opening is over
    virtual void OnHidden() {}       // before anybody else learns that it is closed
    virtual void ShowExample() {}    // fills what its caller would, for a look at it from outside the game

    void Close(); // whatever the kind thinks of it; for a change of scenes

    // Runs when it is next hidden, once, after those added before.
    virtual UIPopUp* AddCallBack(std::function<void()> action);

    PopUpState State() const { return _PopUpSate; }
    bool Is_CloseByEsc() const { return _closeByBackKey; }

protected:
    virtual Object* GetTrScale() const { return trScale ? trScale.Get() : object; }

    bool _closeByBackKey = true;

private:
    friend class PopUpManager;

    PopUpState _PopUpSate{};
    std::vector<std::function<void()>> _callBack;
    bool isScaling = true;
    Ref<Object> trScale; // the part that grows when it opens; none: all of it
    Tween opening;
};
