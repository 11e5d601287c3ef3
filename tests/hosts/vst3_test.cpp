#include "hosts/vst3/vst3_adapter.h"
#include "hosts/vst3/vst3_factory.h"
#include "hosts/vst3/vst3_view.h"
#include "tests/hosts/fake_editor.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <cstring>
#include <gtest/gtest.h>
#include <thread>

using namespace vst3;

namespace {

// An object of the host's: it lives on the test's stack.
template<class Interface>
class HostObject : public Interface {
public:
    Result queryInterface(const uint8_t* identifier, void** object) override
    {
        const bool isKnown = IsSame(identifier, Interface::Identifier);
        *object = isKnown ? this : nullptr;
        references += isKnown;
        return isKnown ? Ok : NoInterface;
    }
    uint32_t addRef() override { return static_cast<uint32_t>(++references); }
    uint32_t release() override { return static_cast<uint32_t>(--references); }
    std::atomic<int> references = 0;

protected:
    ~HostObject() = default;
};

class Handler final : public HostObject<IComponentHandler> {
public:
    Result beginEdit(uint32_t) override { return Ok; }
    Result performEdit(uint32_t id, double value) override
    {
        edits.push_back({id, value});
        return Ok;
    }
    Result endEdit(uint32_t) override { return Ok; }
    Result restartComponent(int32_t flags) override
    {
        restarts |= flags;
        return Ok;
    }
    std::vector<std::pair<uint32_t, double>> edits;
    std::atomic<int32_t> restarts = 0;
};

class Queue final : public HostObject<IParamValueQueue> {
public:
    uint32_t getParameterId() override { return id; }
    int32_t getPointCount() override { return static_cast<int32_t>(points.size()); }
    Result getPoint(int32_t index, int32_t*, double* value) override
    {
        *value = points[static_cast<size_t>(index)];
        return Ok;
    }
    Result addPoint(int32_t, double value, int32_t*) override
    {
        points.push_back(value);
        return Ok;
    }
    uint32_t id = 0;
    std::vector<double> points;
};

class Changes final : public HostObject<IParameterChanges> {
public:
    Changes() = default;
    Changes(uint32_t id, std::vector<double> points)
    {
        queues.push_back(std::make_unique<Queue>());
        queues[0]->id = id;
        queues[0]->points = std::move(points);
    }
    int32_t getParameterCount() override { return static_cast<int32_t>(queues.size()); }
    IParamValueQueue* getParameterData(int32_t index) override { return queues[static_cast<size_t>(index)].get(); }
    IParamValueQueue* addParameterData(const uint32_t* id, int32_t* index) override
    {
        *index = getParameterCount();
        queues.push_back(std::make_unique<Queue>());
        queues.back()->id = *id;
        return queues.back().get();
    }
    std::vector<std::unique_ptr<Queue>> queues;
};

class Stream final : public HostObject<IBStream> {
public:
    Result read(void* buffer, int32_t count, int32_t* done) override
    {
        const auto length = std::min(static_cast<size_t>(count), bytes.size() - position);
        std::memcpy(buffer, bytes.data() + position, length);
        position += length;
        *done = static_cast<int32_t>(length);
        return fails ? InternalError : Ok;
    }
    Result write(void* buffer, int32_t count, int32_t* done) override
    {
        count = std::min(count, room);
        bytes.append(static_cast<const char*>(buffer), static_cast<size_t>(count));
        *done = count;
        return Ok;
    }
    Result seek(int64_t, int32_t, int64_t*) override { return NotImplemented; }
    Result tell(int64_t*) override { return NotImplemented; }
    std::string bytes;
    size_t position = 0;
    bool fails = false;
    int32_t room = 1 << 30;
};

struct VST3Host : testing::Test {
    static Pointer<IComponent> Create()
    {
        IPluginFactory* const factory = GetVST3Factory();
        ClassInfo info{};
        EXPECT_EQ(factory->getClassInfo(0, &info), Ok);
        void* object = nullptr;
        EXPECT_EQ(factory->createInstance(info.identifier, IComponent::Identifier, &object), Ok);
        Pointer<IComponent> component(static_cast<IComponent*>(object));
        component->release(); // the pointer holds its own
        EXPECT_EQ(component->initialize(nullptr), Ok);
        factory->release();
        return component;
    }
    void Flush(Changes& changes) const
    {
        ProcessData data{};
        data.inputParameterChanges = &changes;
        EXPECT_EQ(processor->process(&data), Ok);
    }
    float Play(Changes* in = nullptr, Changes* out = nullptr) const
    {
        std::vector<float> left(256, 0.1f);
        std::vector<float> right = left;
        float* channels[] = {left.data(), right.data()};
        AudioBusBuffers bus{2, 3, channels};
        ProcessData data{};
        data.frames = 256;
        data.inputCount = data.outputCount = 1;
        data.inputs = data.outputs = &bus;
        data.inputParameterChanges = in;
        data.outputParameterChanges = out;
        EXPECT_EQ(processor->process(&data), Ok);
        EXPECT_EQ(bus.silentChannels, 0u);
        return left.back();
    }

    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    Pointer<IComponent> component = Create();
    Pointer<IAudioProcessor> processor = Pointer<IAudioProcessor>::Ask(component.get());
    Pointer<IEditController> controller = Pointer<IEditController>::Ask(component.get());
};

} // namespace

TEST_F(VST3Host, DescribesItself)
{
    ClassInfo2 info{};
    auto* const factory = static_cast<IPluginFactory2*>(static_cast<IPluginFactory*>(GetVST3Factory()));
    ASSERT_EQ(factory->getClassInfo2(0, &info), Ok);
    EXPECT_EQ(std::memcmp(info.identifier, "ArbenlosYCrsYCrs", 16), 0);
    EXPECT_STREQ(info.subCategories, "Fx|Dynamics");
    EXPECT_EQ(factory->getClassInfo2(1, &info), InvalidArgument);

    ASSERT_EQ(controller->getParameterCount(), 443);
    const struct {
        int index;
        uint32_t id;
        std::u16string title;
        int steps;
    } parameters[] = {{8, 8, u"Band 1 - Threshold", 0},
                      {311, 311, u"Preset trigger - next", 1},
                      {312, 32767, u"Bypass", 1},
                      {442, 10129, u"Controller 130", 0}};
    for (const auto& expected : parameters) {
        ParameterInfo parameter{};
        ASSERT_EQ(controller->getParameterInfo(expected.index, &parameter), Ok);
        EXPECT_EQ(parameter.id, expected.id);
        EXPECT_EQ(parameter.title, expected.title);
        EXPECT_EQ(parameter.stepCount, expected.steps);
    }
    String128 text;
    double value = 0;
    EXPECT_EQ(controller->getParamStringByValue(32767, 1, text), Ok);
    EXPECT_EQ(std::u16string(text), u"On");
    EXPECT_EQ(controller->getParamValueByString(10003, const_cast<char16_t*>(u"127"), &value), Ok);
    EXPECT_EQ(value, 1);
    EXPECT_EQ(component->getBusCount(Audio, Input), 1);
    EXPECT_EQ(component->getBusCount(Events, Input), 1);
    EXPECT_EQ(component->getBusCount(Events, Output), 0);
    uint32_t id = 0;
    const auto mapping = Pointer<IMidiMapping>::Ask(component.get());
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 0, 64, &id), Ok);
    EXPECT_EQ(id, 10064u);
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 0, 130, &id), False);
}

TEST_F(VST3Host, TakesArrangements)
{
    const struct {
        Arrangement input, output;
        Result answer;
        Arrangement currentInput, currentOutput;
    } cases[] = {
        {Stereo, Stereo, Ok, Stereo, Stereo},
        {Stereo, Mono, Ok, Stereo, Mono},
        {Mono, Mono, Ok, Mono, Mono},
        {Surround51, Stereo, False, Stereo, Stereo},
    };
    for (auto [input, output, answer, currentInput, currentOutput] : cases) {
        EXPECT_EQ(processor->setBusArrangements(&input, 1, &output, 1), answer);
        Arrangement current = 0;
        EXPECT_EQ(processor->getBusArrangement(Input, 0, &current), Ok);
        EXPECT_EQ(current, currentInput);
        EXPECT_EQ(processor->getBusArrangement(Output, 0, &current), Ok);
        EXPECT_EQ(current, currentOutput);
    }
}

TEST_F(VST3Host, LosesNoChange)
{
    Changes flushed(8, {0.1, 0.7});
    Flush(flushed);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.7);
    Changes unknown(500, {1});
    Flush(unknown);
    EXPECT_EQ(controller->getParamNormalized(500), 0);
    EXPECT_EQ(controller->getParamNormalized(311), 0);

    YAudioPlugin& plugin = static_cast<YAudioPluginVST3Adapter*>(component.get())->GetPlugin();
    Changes changes(8, {0.2});
    float sample = 1;
    {
        const YAudioPlugin::StateChange change(plugin);
        std::thread([&] { sample = Play(&changes); }).join();
    }
    EXPECT_EQ(sample, 0) << "silent while settings are replaced";
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.2);
    Changes bypass(32767, {0.5});
    Flush(bypass);
    EXPECT_EQ(controller->getParamNormalized(32767), 0);
}

TEST_F(VST3Host, KnowsEchoes)
{
    Handler handler;
    ASSERT_EQ(controller->setComponentHandler(&handler), Ok);
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    const auto edit = [&](double value) {
        adapter.GetPlugin().SetParameter(8, value);
        adapter.SendAutomation(8, value);
    };
    edit(0.3);
    edit(0.4);
    EXPECT_EQ(handler.edits.size(), 2u);
    Changes old(8, {0.3});
    Play(&old);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.4);
    Changes newer(8, {0.9});
    Play(&newer);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.4);
    std::this_thread::sleep_for(std::chrono::milliseconds(220));
    Play();
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(8), 0.9) << "the host's last word";

    std::thread([&] { adapter.SendAutomation(9, 0.6); }).join();
    EXPECT_EQ(handler.edits.size(), 2u) << "only the main thread may edit";
    Changes out;
    Play(nullptr, &out);
    ASSERT_EQ(out.queues.size(), 1u);
    EXPECT_EQ(out.queues[0]->id, 9u);

    Changes attack(20, {0.562341});
    Play(&attack);
    EXPECT_EQ(processor->getLatencySamples(), 441u);
    for (int i = 0; i < 500 && handler.restarts == 0; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_EQ(handler.restarts, LatencyChanged);
    component->terminate();
    EXPECT_EQ(handler.references, 0);
}

TEST_F(VST3Host, KeepsItsState)
{
    Changes changes(8, {0.25});
    Flush(changes);
    Stream saved;
    ASSERT_EQ(component->getState(&saved), Ok);
    const Pointer<IComponent> other = Create();
    EXPECT_EQ(other->setState(&saved), Ok);
    EXPECT_DOUBLE_EQ(Pointer<IEditController>::Ask(other.get())->getParamNormalized(8), 0.25);
    Stream failing;
    failing.fails = true;
    EXPECT_EQ(other->setState(&failing), False);
    Stream full;
    full.room = 10;
    EXPECT_EQ(other->getState(&full), False);
}

namespace {

class RunLoopFrame final : public IPlugFrame, public IRunLoop {
public:
    Result queryInterface(const uint8_t* identifier, void** object) override
    {
        *object = IsSame(identifier, IRunLoop::Identifier) ? static_cast<IRunLoop*>(this) : nullptr;
        return *object ? Ok : NoInterface;
    }
    uint32_t addRef() override { return 1; }
    uint32_t release() override { return 1; }
    Result resizeView(IPlugView* view, ViewRect* size) override { return view->onSize(size); }
    Result registerEventHandler(IEventHandler*, int32_t) override { return Ok; }
    Result unregisterEventHandler(IEventHandler*) override { return Ok; }
    Result registerTimer(ITimerHandler* handler, uint64_t) override
    {
        timer = handler;
        return Ok;
    }
    Result unregisterTimer(ITimerHandler*) override
    {
        timer = nullptr;
        return Ok;
    }
    ITimerHandler* timer = nullptr;
};

} // namespace

TEST_F(VST3Host, ShowsTheEditor)
{
    EXPECT_EQ(controller->createView("editor"), nullptr);
    const WithEditor editor;
    EXPECT_EQ(controller->createView("Editor"), nullptr);
    IPlugView* const asked = controller->createView("editor");
    IPlugView* const view = controller->createView("editor");
    EXPECT_EQ(asked->isPlatformTypeSupported("X11EmbedWindowID"), Ok);
    EXPECT_EQ(view->attached(reinterpret_cast<void*>(5), "X11EmbedWindowID"), False) << "without a run loop";
    RunLoopFrame frame;
    EXPECT_EQ(view->setFrame(&frame), Ok);
    EXPECT_EQ(view->attached(reinterpret_cast<void*>(5), "X11EmbedWindowID"), Ok);
    EXPECT_EQ(asked->release(), 0u) << "it was never attached, so nothing closes";
    ASSERT_TRUE(frame.timer);
    frame.timer->onTimer();
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    EXPECT_TRUE(adapter.ChangeEditorSize(640, 480));
    ViewRect size{};
    EXPECT_EQ(view->getSize(&size), Ok);
    EXPECT_EQ(size.right, 640);
    size = {0, 0, 10, 10};
    EXPECT_EQ(view->checkSizeConstraint(&size), Ok);
    EXPECT_EQ(size.right, 410);
    EXPECT_EQ(view->setFrame(nullptr), Ok);
    view->removed();
    EXPECT_FALSE(frame.timer);
    EXPECT_EQ(view->release(), 0u);
    EXPECT_EQ(FakeEditor::log, "parent 5;show;input;hide;parent 0;");
}
