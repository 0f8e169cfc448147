/*
 * Ties an NSTextField to a text value in both directions. Typing arrives in OnChange, which adapts
 * the letter case and stores the text at once if updates are live, otherwise when editing ends; a
 * change of the value arrives in ShowValue, which replaces the text only if it differs. While a
 * field is edited, its text lives in the editor that the window's fields share, so many methods
 * ask for `currentEditor` first. Settings stay in the native half and reach the view when it is
 * created. Begin and end of the editing also bracket a capture of the value.
 */
#include "gui/core/TextEditBox.h"

#include "core/EventListener.h"
#include "core/LateDestruction.h"
#include "gui/core/Cursor.h"
#include "gui/core/GUIUtils.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/ControlFont.h"
#include "platform/macos/gui/core/NativeWidget.h"
#include "platform/macos/gui/core/Text.h"

#include <cstring>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

class CNativeTextBox : public CNativeWidget {
public:
    explicit CNativeTextBox(CTextEditBoxBase::CTextValue& textValue)
        : CNativeWidget("NSTextField", "CTextEditBoxBase"), value(textValue) {
        acceptsKeyView = true;
    }

    // The field takes over a value that somebody else changed.
    void ShowValue() {
        const id field = GetView();
        // What is typed into a secret field stays until that is over.
        if (!field || (secret && Send<id>(field, "currentEditor"))) return;
        // Replacing the text may report a change, and that must neither count as typing nor lead
        // back here. OnChange checks the same flag.
        if (std::exchange(isUpdating_, true)) return;
        const char* const text = GetShownText(value, secret);
        // Text that was just stored comes back here through the event of the value. It is equal
        // then and stays untouched, with caret and selection; only a value that made something
        // else of it replaces it.
        if (GetFieldText() != text) {
            ReplaceText(text);
            // Nothing of the user's is left to be stored.
            isEdited_ = false;
        }
        isUpdating_ = false;
    }

    // Held by reference: the owner of the value must keep it while the box uses it.
    CTextEditBoxBase::CTextValue& value;
    Core::TEventListener<CNativeTextBox> valueListener{this, &CNativeTextBox::ShowValue};
    Core::TEventListener<CNativeTextBox> secretListener{this, &CNativeTextBox::ShowValue};
    mutable Core::CEventProvider confirmEvent;
    // When false, typed text waits behind `isEdited_` until EndEditing.
    bool isLive = true;
    bool isBordered = true;
    // Null for an ordinary field. Not owned.
    const CTextEditBoxBase::CText* secret = nullptr;
    Graphics::CRGBColor textColor = GUIUtils::GetSystemColor(0);
    Graphics::CRGBColor backgroundColor = GUIUtils::GetSystemColor(1);
    CControlFont font;
    bool isUppercase = false;
    bool isLowercase = false;

private:
    static CNativeTextBox* FindBox(const std::shared_ptr<CNativeWidget>& half) {
        return static_cast<CNativeTextBox*>(half.get());
    }

    void AddMethods(Class viewClass) const override {
        AddMethod(viewClass, "textDidBeginEditing:", &OnBegin);
        AddMethod(viewClass, "textDidChange:", &OnChange);
        AddMethod(viewClass, "textDidEndEditing:", &OnEnd);
        AddMethod(viewClass, "performKeyEquivalent:", &OnKeyEquivalent);
        AddMethod(viewClass, "textView:doCommandBySelector:", &OnCommand);
    }

    static void OnBegin(id self, SEL selector, id notification) {
        const Core::CCallFromOutside call;
        CallSuper(&OnBegin, self, selector, notification);
        // Looked up after the superclass had its turn, as that may have ended the widget. The flag
        // lets only the first report begin a capture, so EndEditing has exactly one to end.
        const auto half = Find(self);
        if (half && !std::exchange(FindBox(half)->isCaptured_, true)) FindBox(half)->value.BeginCapture();
    }

    static void OnChange(id self, SEL selector, id notification) {
        const Core::CCallFromOutside call;
        CallSuper(&OnChange, self, selector, notification);
        const auto half = Find(self);
        if (!half || FindBox(half)->isUpdating_) return;
        // The case is changed before the text is stored, so that the value never gets the letters
        // as typed.
        FindBox(half)->isEdited_ = true;
        FindBox(half)->ApplyLetterCase();
        if (FindBox(half)->isLive) FindBox(half)->StoreText();
    }

    static void OnEnd(id self, SEL selector, id notification) {
        const Core::CCallFromOutside call;
        const CRetained alive = CRetained::Share(self);
        // The system may move the focus on, and what gets it may end the window.
        const CRetained window = CRetained::Share(Send<id>(self, "window"));
        // Keeps the half alive to the end of this function, whatever listeners do. The text is
        // stored before the superclass acts, while the editor still has it.
        const auto half = Find(self);
        if (half) FindBox(half)->EndEditing();
        CallSuper(&OnEnd, self, selector, notification);
        // After the Return key the field goes on.
        if (!half || Send<id>(self, "currentEditor")) return;
        // The field has no current editor any more, so the editor to give back comes from the
        // notification.
        FindBox(half)->LeaveEditor(Send<id>(notification, "object"));
        // ShowValue left the field alone during the editing; now it can show the secret's
        // replacement again.
        if (FindBox(half)->secret) FindBox(half)->ShowValue();
        // While a field is taking over the editor, nobody may move the focus, as a listener might.
        const id next = Send<id>(window.Get(), "firstResponder");
        if (Send<bool>(next, "isKindOfClass:", objc_getClass("NSTextField")))
            half->threadInvoker.Post(&FindBox(half)->focusLoss_, false);
        else
            FindBox(half)->SetHasFocus(false);
    }
    // Two fields may keep taking the focus from each other.
    void ReportFocusLoss() {
        // Listeners to the focus may drop the last other reference to this half.
        const auto keepHalf = shared_from_this();
        // The command was posted and runs later: a field that has its editor back by then has lost
        // nothing.
        if (!Send<id>(GetView(), "currentEditor") && Core::CCallFromOutside::TakeStep()) SetHasFocus(false);
    }

    // The host's menu need not have the usual commands.
    static BOOL OnKeyEquivalent(id self, SEL selector, id event) {
        constexpr std::pair<const char*, const char*> commands[] = {
            {"x", "cut:"}, {"c", "copy:"}, {"v", "paste:"}, {"a", "selectAll:"}};
        constexpr long anyModifier = ShiftFlag | ControlFlag | OptionFlag | CommandFlag;
        // Acts only while this field is edited and Command is the only one of the four modifiers.
        // Command with V pastes; with Shift as well, the masked flags differ and the superclass
        // gets the event. Without a target, the action goes to the first responder, which is the
        // editor.
        if (Send<id>(self, "currentEditor") &&
            (Send<long>(event, "modifierFlags") & anyModifier) == CommandFlag) {
            const std::string key = GetText(Send<id>(event, "charactersIgnoringModifiers"));
            for (const auto& [name, command] : commands)
                if (key == name)
                    return Send<bool>(GetApplication(), "sendAction:to:from:", sel_registerName(command),
                                      nullptr, self);
        }
        return CallSuper(&OnKeyEquivalent, self, selector, event);
    }

    // A key such as Return, which ends the editing. The window may close with the Escape key. Input methods
    // have had their turn with it.
    static BOOL OnCommand(id self, SEL selector, id editor, SEL command) {
        const Core::CCallFromOutside call(Core::CCallFromOutside::ByUser);
        const CRetained alive = CRetained::Share(self);
        // If MoveFocus declines, the command goes on to the superclass below.
        for (const bool back : {false, true})
            if (sel_isEqual(command, sel_registerName(back ? "insertBacktab:" : "insertTab:")) &&
                MoveFocus(self, back))
                return true;
        const auto half = Find(self);
        // Has to happen before the superclass deletes: the text must still show whether there was
        // anything to delete.
        for (const char* const removal : {"deleteBackward:", "deleteForward:"})
            if (half && sel_isEqual(command, sel_registerName(removal))) FindBox(half)->RemoveHiddenText();
        const id event = Send<id>(GetApplication(), "currentEvent");
        // Only a pressed Escape key goes to the window; the other commands, such as that of
        // Return, keep their usual effect.
        if (!event || GetType(event) != EEventType::KeyDown || TranslateKeyCode(event) != EKeyCode::Escape)
            return CallSuper(&OnCommand, self, selector, editor, command);
        Send(Send<id>(self, "window"), "keyDown:", event);
        return true;
    }

    // A host's window does not know the order of the fields: it is that in which they were made.
    static bool MoveFocus(id field, bool back) {
        // If the window knows another field to go to, the system is left to move the focus.
        const id known = Send<id>(field, back ? "previousValidKeyView" : "nextValidKeyView");
        if (known && known != field) return false;
        const id neighbours = Send<id>(Send<id>(field, "superview"), "subviews");
        const long count = Send<long>(neighbours, "count");
        const long start = Send<long>(neighbours, "indexOfObjectIdenticalTo:", field);
        // Goes round the neighbours once without reaching the field itself. With four views and
        // the field at 1, forward gives 2, 3, 0; backward adds 3, 2, 1 and gives 0, 3, 2.
        for (long step = 1; step < count; ++step) {
            const id view =
                Send<id>(neighbours, "objectAtIndex:", (start + (back ? count - step : step)) % count);
            // Only a visible view that has a native half and accepts the focus will do.
            if (Find(view) && Send<bool>(view, "canBecomeKeyView") &&
                !Send<bool>(view, "isHiddenOrHasHiddenAncestor"))
                return Send<bool>(Send<id>(field, "window"), "makeFirstResponder:", view);
        }
        return false;
    }

    void OnInput(CNativeMessage& message) override {
        const id event = message.GetNSEvent();
        // Before the base class handles the click, since that may start the editing, after which
        // the field is no longer emptied.
        if (GetType(event) == EEventType::LeftMouseDown) PrepareForFocus();
        CNativeWidget::OnInput(message);
        // The base class may have let listeners end the owner, so it is asked for again here, and
        // once more after the focus has gone.
        if (!GetOwner() || GetType(event) != EEventType::KeyUp || TranslateKeyCode(event) != EKeyCode::Return)
            return;
        // The secret is complete.
        if (secret) GetOwner()->SetFocus(false);
        if (GetOwner()) confirmEvent.Notify();
    }

    // Nothing is left of the old secret, not even its dots, while a new one is typed.
    void PrepareForFocus() override {
        // Once there is an editor, it would be the newly typed text that is lost.
        if (secret && !Send<id>(GetView(), "currentEditor"))
            Send(GetView(), "setStringValue:", MakeNSString("").Get());
    }

    // The window's fields share one editor, and its caret is black on any background.
    void SetHasFocus(bool focus) override {
        const id editor = Send<id>(GetView(), "currentEditor");
        // The colour is saved once per editing. A second call would otherwise save this field's
        // own colour and leave it to the next field.
        if (focus && editor && !caretColor_.Get()) {
            caretColor_ = CRetained::Share(Send<id>(editor, "insertionPointColor"));
            Send(editor, "setInsertionPointColor:", Send<id>(GetView(), "textColor"));
        }
        CNativeWidget::SetHasFocus(focus);
    }
    void LeaveEditor(id editor) {
        if (caretColor_.Get()) Send(editor, "setInsertionPointColor:", caretColor_.Get());
        // Empty again, so that the next focus saves the colour anew and a repeated call changes
        // nothing.
        caretColor_ = {};
    }

    void OnUnlink() override {
        // The last chance to give the caret its colour back and to store what was typed, if the
        // view goes in the middle of editing.
        LeaveEditor(Send<id>(GetView(), "currentEditor"));
        EndEditing();
    }

    // The field itself can lag behind what is typed into it.
    std::string GetFieldText() const {
        const id editor = Send<id>(GetView(), "currentEditor");
        return GetText(editor ? Send<id>(editor, "string") : Send<id>(GetView(), "stringValue"));
    }

    // Laid out as the system's own range, since messages return and take it by value.
    struct NSRange {
        unsigned long location, length;
    };

    // The letters of an input method are not typed until it is done with them.
    void ApplyLetterCase() {
        const id editor = Send<id>(GetView(), "currentEditor");
        // If both cases are set, lowercase wins. Text that is in the right case already is not set
        // again, which leaves the selection undisturbed.
        if (!editor || (!isUppercase && !isLowercase) || Send<bool>(editor, "hasMarkedText")) return;
        const CAutoreleasePool pool;
        const id text = Send<id>(editor, "string");
        const id changed = Send<id>(text, isLowercase ? "lowercaseString" : "uppercaseString");
        if (Send<bool>(text, "isEqualToString:", changed)) return;
        // Some letters become two.
        auto selection = Send<NSRange>(editor, "selectedRange");
        // A German sharp s with the caret behind it, at 1, becomes "SS": the length grows from 1
        // to 2 and the caret moves to 2. If the text gets shorter, the unsigned difference wraps
        // round and the sum is still right. Measured before the text is set, because the editor's
        // string is its live content.
        selection.location += Send<unsigned long>(changed, "length") - Send<unsigned long>(text, "length");
        Send(editor, "setString:", changed);
        Send(editor, "setSelectedRange:", selection);
    }

    // Setting the text of the field would end the editing.
    void ReplaceText(const char* text) {
        const CRetained newText = MakeNSString(text);
        const id editor = Send<id>(GetView(), "currentEditor");
        if (!editor) return Send(GetView(), "setStringValue:", newText.Get());
        // If all 5 of 5 characters were selected, the whole new text is selected, so that typing
        // still replaces it. An empty text has a selection of 0 and does not count.
        const auto selected = Send<NSRange>(editor, "selectedRange").length;
        const bool isAllSelected =
            selected && selected == Send<unsigned long>(Send<id>(editor, "string"), "length");
        Send(editor, "setString:", newText.Get());
        if (isAllSelected) Send(editor, "selectAll:", nullptr);
    }

    // That of a secret, for which the field is empty from the start.
    void RemoveHiddenText() {
        // If there is text, the deletion changes it and OnChange hears of that. In an empty field
        // nothing changes, so the empty text is marked as edited and stored from here.
        if (!GetFieldText().empty()) return;
        isEdited_ = true;
        if (isLive) StoreText();
    }

    void StoreText() { value.SetValue(GetFieldText().c_str()); }

    void EndEditing() {
        // Both flags are cleared before the calls, so a listener that leads back here, or OnUnlink
        // after OnEnd, does nothing twice. Storing comes first so that the last text still falls
        // within the capture.
        if (std::exchange(isEdited_, false)) StoreText();
        if (std::exchange(isCaptured_, false)) value.EndCapture();
    }

    bool isUpdating_ = false;
    bool isEdited_ = false;
    bool isCaptured_ = false;
    // Of the editor, while it is this field's.
    CRetained caretColor_;
    // Posted by OnEnd when another text field is just taking the focus.
    Core::TCommand<CNativeTextBox> focusLoss_{this, &CNativeTextBox::ReportFocusLoss};
};

CNativeTextBox& GetBox(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeTextBox&>(*half);
}

void SetColor(id field, const char* setter, Graphics::CRGBColor color) {
    // Catches the colour object, which is autoreleased. Channels go from 0 to 255 and become 0 to
    // 1: 51 gives 0.2. The colour is fully opaque.
    const CAutoreleasePool pool;
    Send(field, setter,
         SendClass("NSColor", "colorWithCalibratedRed:green:blue:alpha:", color.red / 255.0,
                   color.green / 255.0, color.blue / 255.0, 1.0));
}

// Without a border there is still the sunken edge that the system gives a new field.
void SetFrame(id field, bool bordered) {
    if (!bordered) Send(field, "setBezeled:", false);
    Send(field, "setBordered:", bordered);
}

} // namespace

CTextEditBoxBase::CTextEditBoxBase(CTextValue& value) : CWidget(std::make_shared<CNativeTextBox>(value)) {
    constexpr int textCursor = 12;
    const CCursor cursor(GUIUtils::GetSystemCursor(textCursor));
    SetCursor(&cursor);
    SetSize({75, 23});
    // From here on each change of the value reaches the field.
    GetBox(half_).valueListener.Follow(value.GetValueChangedEvent());
}

CTextEditBoxBase::~CTextEditBoxBase() {
    // The half may outlive the widget, and must not hear from the value or the secret after that.
    GetBox(half_).valueListener.Stop();
    GetBox(half_).secretListener.Stop();
}

bool CTextEditBoxBase::Create(IWidget& parent) {
    if (!half_->Create(parent.GetNativeHandle())) return false;
    CNativeTextBox& box = GetBox(half_);
    const id field = box.GetView();
    // What was set before there was a view is kept in the half and applied here. The text comes
    // last.
    box.font.Apply(field);
    SetColor(field, "setTextColor:", box.textColor);
    SetColor(field, "setBackgroundColor:", box.backgroundColor);
    SetFrame(field, box.isBordered);
    Send(Send<id>(field, "cell"), "setScrollable:", true);
    box.ShowValue();
    return true;
}

void CTextEditBoxBase::InvalidateAll() {
    CWidget::InvalidateAll();
    // Also brings the field in line with the value, apart from a secret field that is being
    // edited.
    GetBox(half_).ShowValue();
}

void CTextEditBoxBase::SetLiveUpdate(bool live) { GetBox(half_).isLive = live; }
void CTextEditBoxBase::SelectAll() { Send(half_->GetView(), "selectText:", nullptr); }
// Has an effect from the next typed change on; text that is already there stays as it is.
void CTextEditBoxBase::SetUppercase(bool uppercase) { GetBox(half_).isUppercase = uppercase; }
void CTextEditBoxBase::SetLowercase(bool lowercase) { GetBox(half_).isLowercase = lowercase; }
CTextEditBoxBase::CTextValue& CTextEditBoxBase::GetTextValue() const { return GetBox(half_).value; }
Core::IEventProvider& CTextEditBoxBase::GetConfirmEvent() const { return GetBox(half_).confirmEvent; }

void CTextEditBoxBase::SetTextColor(Graphics::CRGBColor color) {
    GetBox(half_).textColor = color;
    SetColor(half_->GetView(), "setTextColor:", color);
}

void CTextEditBoxBase::SetBackgroundColor(Graphics::CRGBColor color) {
    GetBox(half_).backgroundColor = color;
    SetColor(half_->GetView(), "setBackgroundColor:", color);
}

// The system draws one background for the field and its text.
void CTextEditBoxBase::SetEditBackgroundColor(Graphics::CRGBColor) {}

void CTextEditBoxBase::SetBordered(bool bordered) {
    GetBox(half_).isBordered = bordered;
    SetFrame(half_->GetView(), bordered);
}

void CTextEditBoxBase::SetSecret(const CText& text) {
    // Only the address is kept, so the text must live as long as the box uses it. It has to be set
    // before ShowValue, which chooses by it what the field shows.
    GetBox(half_).secret = &text;
    GetBox(half_).secretListener.Follow(text.GetValueChangedEvent());
    GetBox(half_).ShowValue();
}

void CTextEditBoxBase::SetFont(const Graphics::IFont& font) {
    GetBox(half_).font.Set(font, half_->GetView());
}
const Graphics::IFont& CTextEditBoxBase::GetFont() const { return GetBox(half_).font.Get(); }

} // namespace Brisk::GUI::Widgets
