#include "hosts/vst3/vst3_factory.h"

#include "core/maker.h"
#include "hosts/vst3/vst3_adapter.h"
#include "plugin/crestura_plugin.h"

#include <algorithm>
#include <string_view>

using namespace vst3;

namespace {

constexpr ID ClassID = {'A', 'r', 'b', 'e', 'n', 'l', 'o', 's', 'Y', 'C', 'r', 's', 'Y', 'C', 'r', 's'};
constexpr const char* Category = "Audio Module Class";
constexpr const char* Name = "YCrestura";
constexpr const char* SubCategories = "Fx|Dynamics";
constexpr const char* Version = "7.10";
constexpr const char* InterfaceVersion = "VST 3.5.2";

// The target is zeroed, and longer than the text.
template<class Character>
void Copy(std::string_view text, Character* target)
{
    std::copy(text.begin(), text.end(), target);
}

template<class Info>
void DescribeClass(Info& info)
{
    info = {};
    std::copy(std::begin(ClassID), std::end(ClassID), info.identifier);
    info.cardinality = ManyInstances;
    Copy(Category, info.category);
    Copy(Name, info.name);
    if constexpr (requires { info.subCategories; }) {
        Copy(SubCategories, info.subCategories);
        Copy(Version, info.version);
        Copy(InterfaceVersion, info.sdkVersion);
    }
}

class Factory final : public IPluginFactory3 {
public:
    Result queryInterface(const uint8_t* identifier, void** object) override
    {
        *object = nullptr;
        if (!IsSame(identifier, FUnknown::Identifier) && !IsSame(identifier, IPluginFactory::Identifier) &&
            !IsSame(identifier, IPluginFactory2::Identifier) && !IsSame(identifier, IPluginFactory3::Identifier))
            return NoInterface;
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
            if (!IsSame(classID, ClassID))
                return NoInterface;
            const ModuleUser module; // the product needs it while it is made
            std::unique_ptr<YAudioPlugin> plugin = module ? CreateCresturaPlugin() : nullptr;
            if (!plugin)
                return NoInterface;
            auto* adapter = new YAudioPluginVST3Adapter(std::move(plugin));
            const Result result = adapter->queryInterface(interfaceID, object);
            adapter->release();
            return result;
        });
    }

private:
    template<class Info>
    static Result Describe(int32_t index, Info* info)
    {
        if (index != 0 || !info)
            return InvalidArgument;
        DescribeClass(*info);
        return Ok;
    }

    std::atomic<uint32_t> references_ = 0;
};

} // namespace

IPluginFactory* GetVST3Factory()
{
    static Factory& factory = *new Factory;
    factory.addRef();
    return &factory;
}
