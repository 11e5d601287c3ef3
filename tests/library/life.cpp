// life CASE LIBRARY [OTHER]: what hosts do with a library until they end. The case has passed when the program ends
// with 0.

#include "core/dynamic_library.h"
#include "hosts/player/vst2_instance.h"
#include "platform/vst3/pointer.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <string_view>
#include <thread>
#include <unistd.h>

namespace {

// Loads a library with dlopen, calls its exported functions by name and checks what they answer,
// one named case per run. Some cases close the library and load it again; others return with users
// or threads still alive, and then the verdict falls after main, in the exit handler and the
// destructors of owner and endTimer. These two exist before any library is loaded, which puts
// their destructors behind its end. A failed check leaves at once with 1.
const char* path;
const char* otherPath;
// Stays at zero unless NoteTheEnd has run, which tells EndTimer that this case is not timed.
std::chrono::steady_clock::time_point ending;

// Leaves by _Exit, so no exit handlers or static destructors run: a failed case cannot hang in the
// library's end or have its result changed there.
void Expect(bool condition, const char* what)
{
    if (condition)
        return;
    std::fprintf(stderr, "not so: %s\n", what);
    std::_Exit(1);
}

struct Library {
    // RTLD_NOW makes a missing symbol fail here and not at some later call. There is no
    // destructor, so a library stays loaded until Close, which the exit cases need.
    Library() : handle(dlopen(path, RTLD_NOW | RTLD_LOCAL)) { Expect(handle, dlerror()); }
    void Close() const { Expect(dlclose(handle) == 0, "the library closes"); }
    // The function's type is made from the arguments as they are passed, and nothing checks it
    // against the library. They must have exactly the parameter types of the export, and Result
    // its return type.
    template<class Result = int, class... Arguments>
    Result Call(const char* name, Arguments... arguments) const
    {
        void* const function = dlsym(handle, name);
        Expect(function, name);
        return reinterpret_cast<Result (*)(Arguments...)>(function)(arguments...);
    }
    void* CreateUser() const { return Call<void*>("ProbeCreateUser"); }
    void DeleteUser(void* user) const { Call<void>("ProbeDeleteUser", user); }
    void* StartThread(bool waitsForLock = false) const { return Call<void*>("ProbeStartThread", waitsForLock); }

    void* handle;
};

// Made before the library is loaded, so it goes after the library's end.
struct StaticOwner {
    ~StaticOwner()
    {
        if (!used)
            return;
        // The thread is deleted first, while its user still exists. Both calls run code of the
        // library after its own end, so it must still be loaded.
        used->Call<void>("ProbeDeleteThread", thread);
        used->DeleteUser(user);
    }
    const Library* used = nullptr;
    void* user = nullptr;
    void* thread = nullptr;
} owner;

// Registered after the library's end, so this runs before it.
void NoteTheEnd()
{
    ending = std::chrono::steady_clock::now();
}

struct EndTimer {
    ~EndTimer()
    {
        if (ending == std::chrono::steady_clock::time_point())
            return;
        const std::chrono::duration<double> took = std::chrono::steady_clock::now() - ending;
        // Runs after the library's end, so the time covers all of it. Leaving with 1 here
        // overrides the 0 that main has returned.
        if (took.count() < shortest || took.count() > longest) {
            std::fprintf(stderr, "the end took %g s\n", took.count());
            std::_Exit(1);
        }
    }
    double shortest = 0;
    double longest = 0.9;
} endTimer;

void UsersComeAndGo()
{
    for (int round = 1; round <= 2; ++round) {
        const Library library;
        // Both counters are compared with this, so the case also holds if they survive a Close.
        // From 0, the first two users share one module and the third gets a new one: 2 made, 2
        // released.
        const int before = library.Call("ProbeModulesMade");
        void* const first = library.CreateUser();
        void* const second = library.CreateUser();
        library.DeleteUser(first);
        Expect(library.Call("ProbeModulesReleased") == before, "the module stays for the second user");
        library.DeleteUser(second);
        library.DeleteUser(library.CreateUser());
        Expect(library.Call("ProbeModulesMade") == before + 2, "two modules made");
        Expect(library.Call("ProbeModulesReleased") == before + 2, "two modules released");
        library.Close();
    }
}

void ExitWithThreads()
{
    const Library library;
    library.CreateUser();
    library.StartThread();
    library.StartThread();
    std::atexit(NoteTheEnd);
}

void ExitWithStuckThread()
{
    const Library library;
    // The probe takes the lock and never gives it back, so this thread cannot see a request to
    // stop. The end has to wait for it at least 0.9 s, but give up within 10.
    library.StartThread(true);
    endTimer.shortest = 0.9;
    endTimer.longest = 10;
    std::atexit(NoteTheEnd);
}

void LateStaticObject()
{
    // Never deleted, because owner calls through it after main has returned.
    static const Library* const library = new Library;
    owner.user = library->CreateUser();
    owner.thread = library->StartThread();
    owner.used = library;
}

void CloseWithThread()
{
    const Library library;
    library.StartThread();
    // Closed with the thread still running; the library must then load again and take a user,
    // which is left for the end of the process.
    library.Close();
    const Library again;
    again.CreateUser();
}

void LoadTwice()
{
    for (int round = 0; round < 2; ++round) {
        const Library library;
        Expect(library.Call<bool>("ModuleEntry", library.handle), "ModuleEntry answers yes");
        Expect(library.Call<bool>("InitDll") && library.Call<bool>("ExitDll"), "InitDll and ExitDll answer yes");
        Expect(!library.Call<vst2::Effect*>("VSTPluginMain", vst2::HostCallback()), "no host, no instance");
        // A typed null, since Call would make a parameter of type nullptr_t from a bare one.
        const YLibraryArguments* const noCaller = nullptr;
        Expect(!library.Call<YModule*>("YLibraryDLLInitialize", noCaller), "no caller");
        Expect(library.Call<vst3::IPluginFactory*>("GetPluginFactory"), "there is a factory");
        Expect(library.Call<bool>("ModuleExit"), "ModuleExit answers yes");
        library.Close();
    }
}

vst3::IComponent* CreateVST3Instance(const Library& library)
{
    auto* const factory = library.Call<vst3::IPluginFactory*>("GetPluginFactory");
    vst3::ClassInfo info{};
    factory->getClassInfo(0, &info);
    void* instance = nullptr;
    factory->createInstance(info.identifier, vst3::IComponent::Identifier, &instance);
    Expect(instance, "there is a VST 3 instance");
    // The instance has to live on without the factory. The caller owns the one reference that is
    // left and must release it.
    factory->release();
    return static_cast<vst3::IComponent*>(instance);
}

bool Plays(vst3::IComponent& instance)
{
    float left[512], right[512];
    std::fill_n(left, 512, 0.1f);
    std::fill_n(right, 512, 0.1f);
    float* channels[] = {left, right};
    vst3::AudioBusBuffers bus{2, 0, channels};
    vst3::ProcessData data{};
    data.frames = 512;
    data.inputCount = data.outputCount = 1;
    // Input and output are the same buffers, so the result overwrites the 0.1 put in. The last
    // left sample is judged, and it must be above 0.01, a tenth of the input.
    data.inputs = data.outputs = &bus;
    vst3::Pointer<vst3::IAudioProcessor>::Ask(&instance)->process(&data);
    return std::abs(left[511]) > 0.01f;
}

void BothFormsComeAndGo()
{
    for (int round = 0; round < 2; ++round) {
        const Library library;
        // Made but not started until an instance of the other form, loaded from the same file, has
        // come and gone in the block below. That must not take away what this one needs.
        vst3::IComponent* const idle = CreateVST3Instance(library);
        {
            VST2Instance other(path);
            Expect(other.GetText(vst2::GetEffectName, 0) == "YCrestura", "the other form has its name");
        }
        Expect(idle->initialize(nullptr) == vst3::Ok, "the first one still starts");
        Expect(Plays(*idle), "and plays");
        Expect(idle->release() == 0, "nobody else holds it");
        vst3::IComponent* const unused = CreateVST3Instance(library);
        Expect(unused->release() == 0, "it goes without a start");
        library.Close();
    }
}

void ExitInsideProcess()
{
    const Library library;
    vst3::IComponent* const instance = CreateVST3Instance(library);
    instance->initialize(nullptr);
    // Static, as the detached thread goes on after this function has returned.
    static std::atomic<bool> isRunning = false;
    std::thread([instance] {
        while (Plays(*instance))
            isRunning = true;
        // Reached only when a block comes out silent, also while the process is ending, and then
        // the case fails.
        Expect(false, "it plays to the end");
    }).detach();
    // Waits for the first block, so the exit really meets a thread that is processing.
    while (!isRunning)
        std::this_thread::yield();
}

// One library of the framework uses another.
void ServeAnotherLibrary()
{
    const Library library;
    for (int round = 0; round < 2; ++round) {
        // The probe answers -2 for a failure, so -1 below means that the library was loaded and
        // does not know the name. The second round repeats this after the first user is gone.
        Expect(library.Call("ProbeCallService", otherPath, "ywindowscreatestyle") == 0, "the service answers");
        Expect(library.Call("ProbeCallService", otherPath, "unknown") == -1, "there is no such service");
    }
    library.Close();
}

const struct {
    std::string_view name;
    void (*run)();
} cases[] = {
    {"UsersComeAndGo", UsersComeAndGo},           {"ExitWithThreads", ExitWithThreads},
    {"ExitWithStuckThread", ExitWithStuckThread}, {"LateStaticObject", LateStaticObject},
    {"CloseWithThread", CloseWithThread},         {"LoadTwice", LoadTwice},
    {"ServeAnotherLibrary", ServeAnotherLibrary}, {"BothFormsComeAndGo", BothFormsComeAndGo},
    {"ExitInsideProcess", ExitInsideProcess},
};

} // namespace

int main(int count, char** arguments)
{
    if (count < 3)
        return 2;
    path = arguments[2];
    // With just three arguments this is the null that ends the list; only ServeAnotherLibrary uses
    // it.
    otherPath = arguments[3];
    for (const auto& [name, run] : cases) {
        if (name == arguments[1]) {
            run();
            // Not the last word for the exit cases: handlers and destructors still run after this
            // and can end the program with 1.
            return 0;
        }
    }
    return 2;
}
