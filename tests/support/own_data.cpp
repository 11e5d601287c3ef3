#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <fontconfig/fontconfig.h>
#include <gtest/gtest.h>
#include <optional>

namespace {

struct DataFolder {
    TemporaryFolder folder;
    ChangedVariable own{"XDG_DATA_HOME", folder.path.string()};
    ChangedVariable shared{"XDG_DATA_DIRS", folder.path.string()};
};

// No test sees or changes the settings of the person who runs it, or the styles that are installed for everybody.
class OwnData final : public testing::Environment {
    void SetUp() override { folder_.emplace(); }
    void TearDown() override
    {
        folder_.reset();
        FcFini(); // the search for leaks doesn't find its way to what fontconfig keeps
    }

    std::optional<DataFolder> folder_;
};

[[maybe_unused]] const auto* const ownData = testing::AddGlobalTestEnvironment(new OwnData);

} // namespace
