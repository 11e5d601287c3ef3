#pragma once

#include "core/event.h"
#include "core/sync.h"
#include "plugin/plugin_presets.h"
#include "presets/preset_file.h"
#include "values/value_ref.h"

#include <functional>
#include <memory>

inline constexpr const char* ForeignPreset = "This preset belongs to another part of the plugin.";

// The presets of one owner, in a file of the owner's name that other managers may share. The file is read for every
// operation; each of them counts presets in the same order.
class YPresetManagerBase : public YEventTarget, public YPluginPresets {
public:
    // The plug-in, its master and its bands share one.
    enum class File { Own, Shared };

    YPresetManagerBase(YPresetTarget& target, const YString& ownerName, File file = File::Own);

    YString GetPresetsFileName() const { return ownerName_ + "presets.xml"; }
    // Takes in what an older version kept elsewhere.
    YString GetPresetsFilePath() const;

    // Throws when there is a file that can't be read. An old one is compressed first, so that places in it stay.
    std::unique_ptr<YXMLItem> ReadFile() const;
    // See ChangePresetsFile.
    std::unique_ptr<YXMLItem> ChangeFile(const std::function<bool(YXMLItem& root)>& change) const;

    // Whether the preset holds settings that the owner stores. Throws when it is damaged.
    bool IsOwnPreset(const YXMLItem& preset) const;
    // Whether the file has a place for such settings.
    bool Keeps(const YXMLItem& settings) const;
    // Answers whether the owner took it.
    bool ApplyPreset(const YXMLItem& preset);
    // The same, and the preset of a document is the current one then.
    bool LoadPreset(const YXMLItem& preset);
    bool Step(int direction) override;
    bool LoadRandom() override;
    bool LoadPresetByIndex(int index);
    int GetPresetCount() const;
    int MixRandom(YSettingsKind kind, YXMLItem& result) override;
    // Loads a blend of presets into the owner. Answers how many there were to choose from; 0: nothing has changed.
    int GenerateRandomPreset();

    // At the end of those in no folder. Throws when the file can't be read or written; it stays as it was then.
    void AddPreset(const YString& name);

    YPresetTarget& GetTarget() const { return target_; }
    const YString& GetOwnerName() const { return ownerName_; }
    int GetCurrentIndex() const override { return currentIndex_; }
    // Whatever preset stands there, as when a project was loaded.
    void SetCurrentIndex(int index) override;
    // Finds it in what the file holds by now, and the index follows. Null: it is gone.
    YXMLItem* FindCurrentPreset(YXMLItem& root);
    // The preset of a document that was stored last.
    void SetCurrentPreset(const YXMLItem& preset);

    // Of people who share their presets: the window fetches what is new when the last time lies so many days back.
    // Empty: it never does.
    YString exchangeAddress;
    int exchangeDays = 7;

    // After every preset that was loaded, on the thread that serves the editor.
    YEvent<YOnNotifyParams> OnChange;

private:
    YString GetRootName() const { return ownerName_ + "presets"; }
    // Empty when there is no file or it can't be read.
    std::unique_ptr<YXMLItem> Load() const;
    // False also for a damaged one.
    bool TryPreset(const YXMLItem& preset);
    // The first one that the owner takes, from that place on; the list has no ends.
    bool LoadFirst(const YXMLItem& root, int64_t place, int direction);
    void SetCurrent(int index, std::optional<YPresetPlace> place);

    YPresetTarget& target_;
    YString ownerName_;
    const File file_;
    YLock currentLock_; // hosts load projects while a step is under way
    YShared<int> currentIndex_ = -1; // none yet
    std::optional<YPresetPlace> currentPlace_;
};

// The plug-in's own presets, for SetPluginPresetsMaker.
std::unique_ptr<YPluginPresets> MakePluginPresets(YPresetTarget& target, const YString& name);
