/*
 * Tells a VST 3 host what the library holds and makes instances of it. GetVST3Factory makes one
 * Factory at its first call and hands out the same one after that. The factory describes a single
 * class, taken from a YPluginIdentity, and createInstance wraps a new plug-in in a
 * YAudioPluginVST3Adapter. Both use classID_, so the host can make what it was shown.
 */
#include "hosts/vst3/vst3_factory.h"

#include "core/maker.h"
#include "hosts/vst3/vst3_adapter.h"

#include <algorithm>
#include <string>
#include <string_view>

using namespace vst3;

namespace {

// Hosts look for exactly this text to find audio plug-ins, so it can't be reworded.
constexpr const char* Category = "Audio Module Class";
constexpr const char* InterfaceVersion = "VST 3.5.2";

// The target is zeroed, and longer than the text.
template<class Character>
void Copy(std::string_view text, Character* target)
{
    // Characters are converted one by one, also to char16_t, so the texts have to be ASCII.
    std::copy(text.begin(), text.end(), target);
}

class Factory final : public IPluginFactory3 {
public:
    explicit Factory(const YPluginIdentity& identity) : identity_(identity)
    {
        // An ID has 16 bytes, and the fixed part takes 8, so the code may have at most four
        // characters. Hosts save the ID in projects and couldn't find the plug-in under a changed
        // one.
        const std::string text = std::string("Arbenlos") + identity.code + identity.code;
        std::copy(text.begin(), text.end(), classID_);
    }

    Result queryInterface(const uint8_t* identifier, void** object) override
    {
        *object = nullptr;
        if (!IsSame(identifier, FUnknown::Identifier) && !IsSame(identifier, IPluginFactory::Identifier) &&
            !IsSame(identifier, IPluginFactory2::Identifier) && !IsSame(identifier, IPluginFactory3::Identifier))
            return NoInterface;
        // Whoever gets the interface owns a reference and has to release it.
        addRef();
        *object = static_cast<IPluginFactory3*>(this);
        return Ok;
    }
    // It lives as long as the library.
    uint32_t addRef() override { return ++references_; }
    uint32_t release() override { return --references_; }

    Result getFactoryInfo(FactoryInfo* info) override
    {
        if (!info)
            return InvalidArgument;
        *info = {};
        Copy("Arbenlo", info->vendor);
        Copy(MakerWebAddress, info->url);
        Copy(MakerMailAddress, info->email);
        info->flags = FactoryIsUnicode;
        return Ok;
    }
    int32_t countClasses() override { return 1; }
    Result getClassInfo(int32_t index, ClassInfo* info) override { return Describe(index, info); }
    Result getClassInfo2(int32_t index, ClassInfo2* info) override { return Describe(index, info); }
    Result getClassInfoUnicode(int32_t index, ClassInfoW* info) override { return Describe(index, info); }
    Result setHostContext(FUnknown*) override { return NotImplemented; }

    Result createInstance(const uint8_t* classID, const uint8_t* interfaceID, void** object) override
    {
        if (!classID || !interfaceID || !object)
            return InvalidArgument;
        *object = nullptr;
        return Guarded("VST3 Plugin main", Result{NoInterface}, [&]() -> Result {
            if (!IsSame(classID, classID_))
                return NoInterface;
            const ModuleUser module; // the plug-in needs it while it is made
            std::unique_ptr<YAudioPlugin> plugin = module ? identity_.create() : nullptr;
            if (!plugin)
                return NoInterface;
            auto* adapter = new YAudioPluginVST3Adapter(std::move(plugin));
            const Result result = adapter->queryInterface(interfaceID, object);
            // Gives up the reference the adapter was born with. After a successful query the count
            // goes from 2 to 1, which is the host's; after a refused one it goes from 1 to 0.
            adapter->release();
            return result;
        });
    }

private:
    template<class Info>
    Result Describe(int32_t index, Info* info) const
    {
        if (index != 0 || !info)
            return InvalidArgument;
        *info = {};
        std::copy(std::begin(classID_), std::end(classID_), info->identifier);
        info->cardinality = ManyInstances;
        Copy(Category, info->category);
        Copy(identity_.name, info->name);
        // ClassInfo lacks these fields, and without the check at compile time Describe wouldn't
        // compile for it.
        if constexpr (requires { info->subCategories; }) {
            Copy(identity_.categories, info->subCategories);
            Copy(identity_.version, info->version);
            Copy(InterfaceVersion, info->sdkVersion);
        }
        return Ok;
    }

    // Only a reference, so the identity must live as long as the factory.
    const YPluginIdentity& identity_;
    ID classID_{};
    std::atomic<uint32_t> references_ = 0;
};

} // namespace

IPluginFactory* GetVST3Factory(const YPluginIdentity& identity)
{
    // Never deleted, so a host can still release it while the library shuts down. Only the
    // identity of the first call counts.
    static Factory& factory = *new Factory(identity);
    // The count starts at 0, so each caller gets a reference of its own here.
    factory.addRef();
    return &factory;
}
