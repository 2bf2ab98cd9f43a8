/*
 * Compiles a source text to a resource fork, decodes that and adds its resources one by one to a
 * file held in memory.
 */
#include "support/test_resources.h"

#include "files/resources/fork_format.h"
#include "files/resources/swap_resource.h"
#include "support/scratch_folder.h"

namespace oldpack {

// The handle is the first base, so it exists by the time the file, the second base, is built on
// it.
TestResources::TestResources(const std::string& source)
    : VOwnedHandle(gMemoryMgr->NewHandle(0)), VMemResFile(VOwnedHandle::Get(), Content::kStartEmpty) {
    auto resources = fork_format::DecodeFile(CompileResources(source)).value();
    for (auto& resource : resources) {
        // Swapped in place before it is added, so that the file holds the data in native byte
        // order.
        SwapRsrcProc(kSwapToNative, resource.type, static_cast<int32_t>(resource.data.size()),
                     resource.data.data());
        AddResource(resource.type, resource.id, std::wstring(resource.name.begin(), resource.name.end()),
                    resource.data);
    }
}

void TestResources::Truncate(OSType type, int16_t id, int32_t size) {
    const VResourceHandle resource = GetResource(type, id);
    SetResourceSize(resource, size);
    ReleaseResource(resource);
}

}  // namespace oldpack
