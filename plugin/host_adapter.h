#pragma once

#include <cstdint>

// The host, as the plug-in sees it. Nothing here is called from inside a block, apart from GenerateMIDIEvent and
// ReportMovement, nor while the calling thread holds one of the plug-in's locks. SendAutomation and ReportLatency come
// on the thread that made the change or on the plug-in's worker thread; there they must not wait for the host's main
// thread, which may be deleting the plug-in.
class YAudioPluginAdapter {
public:
    // The host may send the value back; that echo is not for the plug-in.
    virtual void SendAutomation(int index, double value) = 0;
    virtual void SendBypassAutomation(bool /*bypass*/) {}
    // Around changes of many values, and around telling of them: until the end the host may say what is older.
    virtual void BeginChanges() {}
    virtual void EndChanges() {}
    // In a block MIDI has moved a parameter. Not every host looks at the values itself.
    virtual void ReportMovement(int /*index*/) {}
    // A person touches a control and lets go of it. What is sent outside of that counts as a touch of its own. A second
    // begin and an end without a begin do nothing.
    virtual void BeginGesture(int /*index*/) {}
    virtual void EndGesture(int /*index*/) {}
    // Four bytes, the status first, so many samples into the current block.
    virtual void GenerateMIDIEvent(int delta, const uint8_t* bytes) = 0;
    virtual void ReportLatency() {}
    // Answers whether the host took the size.
    virtual bool ChangeEditorSize(int /*width*/, int /*height*/) { return false; }

protected:
    ~YAudioPluginAdapter() = default;
};
