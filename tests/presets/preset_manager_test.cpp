/*
 * Runs the preset manager against a preset file in a temporary data folder and watches what it
 * hands to its target. The tests write a document there, or leave the file out, then step, draw,
 * add, merge or change, and check the target's value, the return values and the text left on disk.
 * The target keeps one value, so that value tells which preset was loaded last. One test forks
 * several writers onto the same file, and others start from damaged, unreadable or older files.
 */
#include "presets/preset_file.h"
#include "presets/preset_manager.h"
#include "tests/support/environment.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

using testing::ElementsAre;
using testing::Gt;
using testing::Pair;

namespace {

// Remembers the name of the last settings it took.
class Owner final : public YPresetTarget {
public:
    bool StorePresetData(YXMLItem& item) override
    {
        item.SetAttribute("Version", "1");
        item.SetAttribute("own", current);
        return true;
    }
    bool LoadPresetData(const YXMLItem& item) override
    {
        // A preset written by hand without "own" is known by its name: <preset name="a"/> makes
        // current "a". A stored one brings back the value the owner had at that time, whatever the
        // entry is called.
        current = item.GetAttribute("own", item.GetAttribute("name"));
        return true;
    }
    bool IsOwnPreset(const YXMLItem& settings) const override
    {
        return GetSettingsKind(settings) == YSettingsKind::Plugin;
    }

    YString current = "new";
};

struct PresetManager : testing::Test {
    PresetManager() { std::filesystem::create_directories(folder.path / "Arbenlo"); }
    void Write(const std::string& document) const { folder.Write("Arbenlo/Xpresets.xml", document); }
    std::string Read() const { return folder.Read("Arbenlo/Xpresets.xml"); }
    // A failed step leaves the owner's old value in place, so it is reported as "none" and can't
    // pass for a loaded preset.
    std::string StepTo(int direction) { return manager.Step(direction) ? owner.current.ToStdString() : "none"; }

    // The order of these members matters: data needs the folder's path, and the manager holds on
    // to the owner, so both have to be constructed first and destroyed last.
    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    Owner owner;
    YPresetManagerBase manager{owner, "X", YPresetManagerBase::File::Shared};
};

} // namespace

TEST_F(PresetManager, StepsOverWhatDoesntFit)
{
    EXPECT_EQ(StepTo(1), "none");
    // Presets directly in the root are counted before those in folders, wherever the folder
    // stands. The indices are a 0, b 1, long 2, c 3, band 4, damaged 5 and plain 6.
    Write(R"(<Xpresets>
        <preset name="a" Version="1"/>
        <Directory Name="f">
            <preset name="c" Version="1"/>
            <preset name="band" parameterkneesize1="1"/>
            <preset name="damaged" compressed="1">7x</preset>
            <preset name="plain" compressed="1">3c612056657273696f6e3d22312220206f776e3d2264222f3e</preset>
        </Directory>
        <preset name="b" Version="1"/>
        <preset name="long" Version="1" text=")" +
          std::string(5000, 'x') + R"("/>
    </Xpresets>)");
    EXPECT_EQ(manager.GetPresetCount(), 7);
    std::vector<std::string> names;
    // Five of the seven can be loaded. The band's settings and the damaged entry are passed over,
    // so the sixth step wraps round to "a". The entry named "plain" shows up as "d", the value in
    // its packed settings.
    for (int i = 0; i < 6; ++i)
        names.push_back(StepTo(1));
    EXPECT_THAT(names, ElementsAre("a", "b", "long", "c", "d", "a"));
    EXPECT_EQ(manager.GetCurrentIndex(), 0);
    EXPECT_EQ(StepTo(-1), "d");
    manager.SetCurrentIndex(-1);
    EXPECT_EQ(StepTo(-1), "d");
    // Adding one to the largest int would overflow, so the step has to bring the index into range
    // first. Which preset comes out is left open.
    manager.SetCurrentIndex(2147483647);
    EXPECT_NE(StepTo(1), "none");
    EXPECT_FALSE(manager.LoadPresetByIndex(7));
    EXPECT_FALSE(manager.LoadPresetByIndex(4)) << "a band's settings";
}

TEST_F(PresetManager, DrawsAnotherPresetEachTime)
{
    EXPECT_FALSE(manager.LoadRandom());
    std::string others;
    for (int i = 0; i < 30; ++i)
        others += R"(<preset name="band" parameterkneesize1="1"/>)";
    const std::string soft = R"(<preset name="soft" Version="1"/>)";
    Write("<Xpresets>" + others + soft + "</Xpresets>");
    EXPECT_TRUE(manager.LoadRandom());
    // A draw avoids the current preset, but with a single fitting one it has to take that again
    // instead of failing.
    EXPECT_TRUE(manager.LoadRandom()) << "it is the only one";
    Write("<Xpresets>" + others + soft +
          R"(<preset name="hard" Version="1"/><preset name="odd" Version="1"/></Xpresets>)");
    std::map<std::string, int> drawn;
    for (int i = 0; i < 300; ++i) {
        const std::string before = owner.current.ToStdString();
        EXPECT_TRUE(manager.LoadRandom());
        EXPECT_NE(owner.current, before.c_str());
        ++drawn[owner.current.ToStdString()];
    }
    // With three presets and no repeats, 300 draws give each about 100, and 60 leaves room for
    // chance. Picking a random place and moving on to the next fitting entry would fail here, as
    // "soft" stands behind thirty that don't fit.
    EXPECT_THAT(drawn, ElementsAre(Pair("hard", Gt(60)), Pair("odd", Gt(60)), Pair("soft", Gt(60))));
}

// Others add and delete meanwhile.
TEST_F(PresetManager, FollowsTheCurrentPreset)
{
    Write(R"(<Xpresets>
        <Directory Name="f"><preset name="c" Version="1"/><preset name="d" Version="1"/></Directory>
        <preset name="a" Version="1"/><preset name="b" Version="1"/>
    </Xpresets>)");
    // Index 2 is "c", after "a" and "b" in the root.
    ASSERT_TRUE(manager.LoadPresetByIndex(2));
    owner.current = "new";
    // The new preset goes into the root and so before the folder's: "c" moves from 2 to 3 and "d"
    // from 3 to 4. The manager has to find "c" again by more than its index.
    manager.AddPreset("");
    EXPECT_EQ(StepTo(1), "d");
    EXPECT_EQ(manager.GetCurrentIndex(), 4);
    EXPECT_EQ(StepTo(-1), "c");
    EXPECT_EQ(StepTo(1), "d");

    manager.ChangeFile([](YXMLItem& root) {
        root.FindSubItem("Directory")->DeleteFromParent();
        return true;
    });
    EXPECT_FALSE(manager.FindCurrentPreset(*manager.ReadFile())) << "it is gone";
    // The index was 4 and the step makes it 5. Only a, b and the unnamed preset are left, so 5
    // wraps round to 2, the one that stored "new".
    EXPECT_EQ(StepTo(1), "new") << "the sixth of three";
    manager.SetCurrentIndex(0);
    EXPECT_EQ(StepTo(1), "b") << "a project knows only the place";
}

TEST_F(PresetManager, AddsPresets)
{
    manager.AddPreset("first");
    owner.current = "other";
    manager.AddPreset("second");
    EXPECT_THAT(Read(), testing::HasSubstr("compressed=\"1\""));
    // Differs from both stored values, so that each load below has a visible effect.
    owner.current = "changed";
    EXPECT_TRUE(manager.LoadPresetByIndex(0));
    EXPECT_EQ(owner.current, "new");
    EXPECT_TRUE(manager.LoadPresetByIndex(1));
    EXPECT_EQ(owner.current, "other");
}

TEST_F(PresetManager, SharesItsFileWithOtherProcesses)
{
    pid_t processes[4];
    // Each child reads, changes and writes the same file ten times. If two of them overlapped, one
    // would overwrite the other's addition and fewer than 4 * 10 = 40 presets would remain.
    for (pid_t& process : processes) {
        process = fork();
        if (process != 0)
            continue;
        const bool isDone = Guarded("storing", false, [&] {
            for (int i = 0; i < 10; ++i)
                manager.AddPreset("preset");
            return true;
        });
        // Ends the child without destructors or exit handlers, so it neither cleans up the fixture
        // that the others still use nor goes on with the remaining tests.
        _exit(isDone ? 0 : 1);
    }
    for (const pid_t process : processes) {
        int status = -1;
        waitpid(process, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(manager.GetPresetCount(), 40);
}

TEST_F(PresetManager, LeavesAFileAloneThatItCantRead)
{
    const std::string damaged = "<Xpresets><preset name=";
    Write(damaged + std::string(2000, '<'));
    const std::string before = Read();
    EXPECT_FALSE(manager.Step(1));
    // Stepping just reports failure, but adding has to throw: a new file in place of the
    // unreadable one would lose what it holds.
    EXPECT_THAT(FailureOf([&] { manager.AddPreset("lost?"); }),
                testing::HasSubstr("Error loading file \"" + manager.GetPresetsFilePath().ToStdString() + "\". "));
    EXPECT_EQ(Read(), before);

    // The system can't say what is there, as when a drive fails for a moment.
    const std::filesystem::path file = folder.path / "Arbenlo/Xpresets.xml";
    std::filesystem::remove(file);
    // A link to itself fails with an error other than "not found". It must not be taken for a
    // missing file, which could simply be created.
    std::filesystem::create_symlink(file, file);
    EXPECT_ANY_THROW(manager.AddPreset("alone"));
    EXPECT_TRUE(std::filesystem::is_symlink(file));
}

TEST_F(PresetManager, KeepsADamagedFileBesideTheNewOne)
{
    const std::string first = R"(<Xpresets><preset name="a" compressed="1">78)";
    const std::string gap(100, '\0');
    const struct {
        std::string document;
        const char* copy;
        // A whole document gets no copy, even though its preset can't be unpacked. The first two
        // lack an end tag or have zero bytes in the middle.
        bool isWhole;
    } cases[] = {
        {first + "01</preset>", "Arbenlo/Xpresets.xml.damaged", false},
        {first + gap + "01</preset></Xpresets>", "Arbenlo/Xpresets.xml.damaged2", false},
        {first + "01</preset></Xpresets>", "Arbenlo/Xpresets.xml.damaged3", true},
    };
    for (const auto& [document, copy, isWhole] : cases) {
        Write(document);
        EXPECT_EQ(manager.GetPresetCount(), 1);
        // Returning false means that nothing was changed, so neither the file nor a copy may be
        // written.
        manager.ChangeFile([](YXMLItem&) { return false; });
        EXPECT_EQ(Read(), document) << "nothing has changed";
        manager.AddPreset("b");
        // The first addition leaves a sound file, so the second must not make another copy.
        // Otherwise the next case would find its number taken.
        manager.AddPreset("c");
        EXPECT_EQ(manager.GetPresetCount(), 3);
        EXPECT_EQ(folder.Read(copy), isWhole ? "" : document);
    }
}

TEST_F(PresetManager, TakesInAnOlderFileAndKeepsIt)
{
    Write(R"(<Xpresets><preset name="A" Version="1"/><Directory Name="Live"/></Xpresets>)");
    folder.Write("Xpresets.xml", R"(<Xpresets><preset name="a" Version="1"/><preset name="b" Version="1"/>
        <Directory Name="live"><preset name="c" Version="1"/></Directory></Xpresets>)");
    // Reading is enough to take the older file in. "A" and "a" count as the same name, so A, b and
    // c make three.
    EXPECT_EQ(manager.GetPresetCount(), 3);
    EXPECT_FALSE(std::filesystem::exists(folder.path / "Xpresets.xml"));
    EXPECT_TRUE(std::filesystem::exists(folder.path / "Xpresets.xml.old"));
}

TEST_F(PresetManager, BlendsPresetsOfOneKind)
{
    Write(R"(<Xpresets>
        <Directory Name="randomizer">
            <preset name="1" Version="1" x="1"/><preset name="2" Version="1" x="2"/><preset parameterkneesize1="1" name="3"/>
        </Directory>
        <preset name="4" Version="1" x="4"/>
    </Xpresets>)");
    for (int i = 0; i < 20; ++i) {
        YXMLItem blend;
        // Only the two plugin presets in the "randomizer" folder are candidates: "3" is a band's
        // and "4" lies outside.
        EXPECT_EQ(manager.MixRandom(YSettingsKind::Plugin, blend), 2);
        EXPECT_NE(blend.GetAttribute("x"), "4");
    }
    YXMLItem none;
    EXPECT_EQ(manager.MixRandom(YSettingsKind::Band, none), 0);
}

TEST_F(PresetManager, MergesWhatHasNoName)
{
    Write(R"(<Xpresets><preset own="1"/><preset name="a"/><Directory/></Xpresets>)");
    folder.Write("other.xml", R"(<X><preset own="1"/><preset own="2"/><Directory><preset name="b"/></Directory></X>)");
    const YString path = manager.GetPresetsFilePath();
    // The unnamed preset with own="1" is there already and is recognized by its settings. The one
    // with own="2" and "b" are new, which makes two, and a second merge finds nothing to add.
    EXPECT_EQ(MergePresetsFile(path, folder / "other.xml", 7), 2);
    EXPECT_EQ(MergePresetsFile(path, folder / "other.xml", 8), 0);
}

TEST(PresetFile, UnpacksNoPresetWithoutEnd)
{
    YXMLItem root("root");
    YXMLItem& large = root.AddSubItem("preset");
    large.SetAttribute("name", "large");
    large.SetAttribute("own", YString::FromUTF8(std::string(4 << 20, 'a')));
    EXPECT_EQ(CompressPresets(root), 0) << "it could never be read again";
    EXPECT_EQ(GetPresetContent(large).GetAttribute("own").Length(), 4 << 20);

    // A copy, because the original is cleared before it is packed again.
    const YXMLItem content = large;
    large.Clear();
    large.SetAttribute("compressed", "1");
    // Four MiB of a single letter deflate to a few kilobytes, so the limit has to apply to the
    // unpacked size, and to plain hex as well.
    for (const bool isDeflated : {true, false}) {
        large.SetHexDocument(content, isDeflated);
        EXPECT_ANY_THROW(GetPresetContent(large)) << isDeflated;
    }
}

TEST_F(PresetManager, ShowsWhichPresetsCameFromOthers)
{
    Write(R"(<Xpresets><preset name="a" ExchangeIndex="7" Version="1" own="1"/></Xpresets>)");
    const auto getIndex = [&] { return manager.ReadFile()->GetSubItem(0).GetAttribute("ExchangeIndex"); };
    EXPECT_EQ(getIndex(), "7");
    manager.ChangeFile([](YXMLItem& root) {
        YXMLItem settings("preset");
        settings.SetAttribute("Version", "1");
        settings.SetAttribute("own", "new");
        // Replaces the settings but keeps the entry's own attributes, such as the exchange index.
        ReplacePresetSettings(root.GetSubItem(0), settings);
        return true;
    });
    EXPECT_EQ(getIndex(), "7");
    EXPECT_TRUE(manager.LoadPresetByIndex(0));
    EXPECT_EQ(owner.current, "new");
}
