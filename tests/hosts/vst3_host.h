/*
 * Stands in for the host's side of VST 3: small objects that record what a plug-in tells them and
 * hand it prepared changes, events and bytes. The fixture creates one component, asks it for its
 * processor and its controller, and sends blocks through it with Play or bare parameter changes
 * with Flush. Tests read and set the public fields of the objects directly. As these live on the
 * stack and release deletes nothing, a plug-in has to let go of them before they go out of scope.
 */
#pragma once

#include "hosts/vst3/vst3_adapter.h"
#include "hosts/vst3/vst3_factory.h"
#include "plugin/crestura_plugin.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <cstring>
#include <functional>
#include <gtest/gtest.h>

// A VST 3 host: the objects that it hands to plug-ins, and a test with one instance.
namespace vst3 {

// Lives on the test's stack.
template<class Interface>
class HostObject : public Interface {
public:
    Result queryInterface(const uint8_t* identifier, void** object) override
    {
        // Answers to the interface that it implements and to nothing else, not even to the base
        // interface. As by the rules of COM, an object that is handed out counts one reference
        // more.
        const bool isKnown = IsSame(identifier, Interface::Identifier);
        *object = isKnown ? this : nullptr;
        references += isKnown;
        return isKnown ? Ok : NoInterface;
    }
    uint32_t addRef() override { return static_cast<uint32_t>(++references); }
    // Counts but deletes nothing. The count starts at 0, so it is back at 0 when the plug-in has
    // returned all it took.
    uint32_t release() override { return static_cast<uint32_t>(--references); }
    std::atomic<int> references = 0;

protected:
    // Protected and not virtual, so nobody can delete an object through this base.
    ~HostObject() = default;
};

// Keeps the values in edits and the order of all begins, edits and ends in log. Both are plain
// containers without a lock, so calls from several threads must not overlap.
class Handler final : public HostObject<IComponentHandler> {
public:
    Result beginEdit(uint32_t id) override
    {
        log += "begin " + std::to_string(id) + ";";
        return Ok;
    }
    Result performEdit(uint32_t id, double value) override
    {
        edits.push_back({id, value});
        log += "edit " + std::to_string(id) + ";";
        return Ok;
    }
    Result endEdit(uint32_t id) override
    {
        log += "end " + std::to_string(id) + ";";
        return Ok;
    }
    Result restartComponent(int32_t flags) override
    {
        // The flags are noted before onRestart runs. That function runs inside the plug-in's call,
        // so a test can let the host close or release something at the worst moment.
        restarts |= flags;
        onRestart();
        return Ok;
    }
    std::vector<std::pair<uint32_t, double>> edits;
    std::string log;
    // Atomic, because tests poll it while another thread may report.
    std::atomic<int32_t> restarts = 0;
    // Starts as a function that does nothing, since calling an empty std::function throws.
    std::function<void()> onRestart = [] {};
};

// Holds values without their places in the block: offsets are neither stored nor written.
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
    // Changes for a single parameter. The list of points may be empty, which a plug-in has to
    // bear.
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
        // Adds a queue in any case, even if there is one for the same identifier. The queues are
        // held by pointer, so those handed out stay valid while the vector grows.
        queues.push_back(std::make_unique<Queue>());
        queues.back()->id = *id;
        return queues.back().get();
    }
    std::vector<std::unique_ptr<Queue>> queues;
};

class EventList final : public HostObject<IEventList> {
public:
    int32_t getEventCount() override { return static_cast<int32_t>(events.size()); }
    Result getEvent(int32_t index, Event* event) override
    {
        *event = events[static_cast<size_t>(index)];
        return Ok;
    }
    Result addEvent(Event* event) override
    {
        // Copies the event itself, but not the bytes that a data event points to.
        events.push_back(*event);
        return Ok;
    }
    std::vector<Event> events;
};

class Stream final : public HostObject<IBStream> {
public:
    Result read(void* buffer, int32_t count, int32_t* done) override
    {
        // Gives no more than what is left. With 10 bytes left and 16 asked for, it copies 10, says
        // so in done and returns False.
        const auto length = std::min(static_cast<size_t>(count), bytes.size() - position);
        std::memcpy(buffer, bytes.data() + position, length);
        position += length;
        *done = static_cast<int32_t>(length);
        return length < static_cast<size_t>(count) ? False : Ok; // as many do
    }
    Result write(void* buffer, int32_t count, int32_t* done) override
    {
        // Takes the smallest of what is offered, what fits into one piece and what room is left.
        // Of 4096 bytes with a piece of 1000 it takes 1000 and still returns Ok, so the writer has
        // to look at done and go on. Once the room is used up, done is 0.
        count = std::min({count, piece, room});
        room -= count;
        bytes.append(static_cast<const char*>(buffer), static_cast<size_t>(count));
        *done = count;
        return Ok;
    }
    // Without seek and tell, a plug-in has to read and write from front to back.
    Result seek(int64_t, int32_t, int64_t*) override { return NotImplemented; }
    Result tell(int64_t*) override { return NotImplemented; }
    std::string bytes;
    // Moved by read alone, while write appends at the end. To read a stream twice, a test sets it
    // back to 0.
    size_t position = 0;
    int32_t room = 1 << 30;
    int32_t piece = 1 << 30; // that it writes at once
};

// A window frame that offers a run loop. It doesn't count references, so the test has to keep it
// until the view has left it.
class RunLoopFrame final : public IPlugFrame, public IRunLoop {
public:
    Result queryInterface(const uint8_t* identifier, void** object) override
    {
        *object = IsSame(identifier, IRunLoop::Identifier) ? static_cast<IRunLoop*>(this) : nullptr;
        // The cast above matters: with two bases, the pointer to the run loop differs from that to
        // the frame, and a void pointer can't correct that later.
        return *object ? Ok : NoInterface;
    }
    uint32_t addRef() override { return 1; }
    uint32_t release() override { return 1; }
    // Agrees at once and tells the view its new size, as a willing host does.
    Result resizeView(IPlugView* view, ViewRect* size) override { return view->onSize(size); }
    Result registerEventHandler(IEventHandler*, int32_t) override { return Ok; }
    Result unregisterEventHandler(IEventHandler*) override { return Ok; }
    Result registerTimer(ITimerHandler* handler, uint64_t) override
    {
        // Keeps the handler without running it. Time passes when a test calls onTimer, so tests
        // decide when and on which thread.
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

struct VST3Host : testing::Test {
    // The type of the parameter selects the Create without arguments from the two.
    explicit VST3Host(Pointer<IComponent> (*create)() = Create) : component(create()) {}

    // Takes the way of a real host: factory, class information, instance, initialize.
    static Pointer<IComponent> Create()
    {
        IPluginFactory* const factory = GetVST3Factory(CresturaIdentity);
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
    // For a plug-in that the test has built itself, past the factory.
    static Pointer<IComponent> Create(std::unique_ptr<YAudioPlugin> plugin)
    {
        Pointer<IComponent> component(new YAudioPluginVST3Adapter(std::move(plugin)));
        component->release(); // the pointer holds its own
        EXPECT_EQ(component->initialize(nullptr), Ok);
        return component;
    }
    // A block without frames or buses, by which hosts pass on parameters while nothing plays.
    void Flush(Changes& changes) const
    {
        ProcessData data{};
        data.inputParameterChanges = &changes;
        EXPECT_EQ(processor->process(&data), Ok);
    }
    float Play(Changes* in = nullptr, Changes* out = nullptr, int mode = ProcessRealTime) const
    {
        return Play(*processor.get(), in, out, mode);
    }
    // Plays 256 frames of 0.1 and returns the last sample on the left, so that 0 shows a silent
    // block.
    static float Play(IAudioProcessor& processor, Changes* in, Changes* out, int mode = ProcessRealTime)
    {
        std::vector<float> left(256, 0.1f);
        std::vector<float> right = left;
        float* channels[] = {left.data(), right.data()};
        // Two channels, and 3 sets the silence bit of both. The processor has to clear these bits,
        // as checked below, or the host might drop what it wrote.
        AudioBusBuffers bus{2, 3, channels};
        ProcessData data{};
        data.processMode = mode;
        data.frames = 256;
        data.inputCount = data.outputCount = 1;
        // Input and output are the same bus, so the block is processed in place.
        data.inputs = data.outputs = &bus;
        data.inputParameterChanges = in;
        data.outputParameterChanges = out;
        EXPECT_EQ(processor.process(&data), Ok);
        EXPECT_EQ(bus.silentChannels, 0u);
        return left.back();
    }

    // Members are initialised in this order: the folder and the variable have to be there before
    // the component is created, and the component is gone before they are.
    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    const Pointer<IComponent> component;
    Pointer<IAudioProcessor> processor = Pointer<IAudioProcessor>::Ask(component.get());
    Pointer<IEditController> controller = Pointer<IEditController>::Ask(component.get());
};

} // namespace vst3
