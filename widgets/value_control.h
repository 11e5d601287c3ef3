#pragma once

#include "gui/content_control.h"
#include "values/value.h"

#include <memory>

class YMenu;

// The base of trackers, knobs, rotators, switchers and value buttons: shows and changes a value, or the two ends of a
// range. What the hand changes is in the value at once; OnChange tells of each change once, and of nothing else.
class YControlValue : public YControlContent {
public:
    // Without ownership the value stays the caller's. A control without a value is empty and does nothing.
    YControlValue(YControl* parent, const YString& name, YValue* value = nullptr, YValue* maxValue = nullptr);
    ~YControlValue() override;

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    void TakeValue(std::unique_ptr<YValue> value);
    void TakeMaxValue(std::unique_ptr<YValue> value);
    YValue* GetValue() const { return value_; }
    YValue* GetMaxValue() const { return maxValue_; }

    // A person's changes: they are limited and told.
    void StepBy(int steps, bool onMax = false);
    void Reset();
    void SetNormalized(double position, bool onMax = false);
    bool IsStepped() const;
    void ShowValueMenu();
    void EnterValueText(bool onMax = false);

    // The value may have changed: its text, and the order of a range.
    void Refresh() override;
    void Paint(YDrawer& drawer) override;

    // A touch, for hosts that record while a control is held: before the first change of a drag, and at its end.
    // Posted, so that they arrive in order with OnChange. A drag that changes nothing sends neither.
    YEvent<YOnNotifyParams> OnGestureBegin;
    YEvent<YOnNotifyParams> OnGestureEnd;

    bool allowsMenu = true;      // of the steps
    bool allowsTextEntry = true; // with Shift, or in the value's box
    uint8_t fillAlpha = 0;       // of a bar behind the text, as wide as the value

    void OnCaptureLost() override;
    bool OnEvent(const YSystemEvent& event) override;

protected:
    // A drag remembers what it moves and where that stood, for Escape and for the change of sides in a range.
    void BeginDrag(bool onMax, YPoint anchor = {});
    bool IsDragging() const { return isDragging_; }
    // By the way from the anchor, upwards positive; the pointer is put back there.
    void DragUpwards(YPoint point, int stepsPerPixel);
    // The same for dials: finely with Ctrl or the middle button.
    void TurnUpwards(const YSystemEvent& event);
    void DragTo(double position) { SetNormalized(position, dragsMax_); }
    // Puts back what the drag changed; it goes on.
    void RestoreDragged();
    // Releases, lost capture, hiding and disabling end up here.
    virtual void EndDrag();
    YValue* GetTarget(bool onMax) const { return onMax ? maxValue_ : value_; }
    // Home, End and the arrows.
    bool HandleValueKey(const YSystemEvent& event, bool onMax = false);
    void WriteValueHelp(YXMLItem& record, const char* name, const char* description, bool canRestore) const;

private:
    void Tell();
    void ShowStepMenu(int count);
    void ShowGroupedMenu(int count);
    void ChooseStep(int index);
    void HearMenu(const YOnNotifyParams& params);

    YValue* value_ = nullptr;
    YValue* maxValue_ = nullptr;
    std::unique_ptr<YValue> ownValue_;
    std::unique_ptr<YValue> ownMaxValue_;
    std::unique_ptr<YMenu> menu_;
    std::unique_ptr<YControl> textDialog_;

    bool isDragging_ = false;
    bool dragsMax_ = false;
    double valueAtStart_ = 0;
    YPoint anchor_;
    bool isGestureTold_ = false;
};
