/*
 * Supplies the file tests with a known set of file kinds, a scratch folder and helpers that turn
 * resource bytes into text. Construction loads the test kinds into the global gFileKinds and
 * destruction puts the former table back, so two tests with this fixture must not run at the same
 * time in one process.
 */
#pragma once

#include <gtest/gtest.h>

#include "files/fs/file_kind_table.h"
#include "files/resources/mac_res_file.h"
#include "support/scratch_folder.h"

namespace oldpack {

inline constexpr OSType kSheetKind = FourCC("TESS");
inline constexpr OSType kTextKind = FourCC("TEXT");
inline constexpr OSType kCommaKind = FourCC("COMA");
inline constexpr OSType kBareKind = FourCC("BARE");

using Names = std::vector<std::wstring>;

/// Gives a test an empty folder and a file-kind table of its own.
class FilesFixture : public testing::Test {
protected:
    FilesFixture() {
        // A folder apart from scratch_, so that kinds.RSR does not turn up when a test lists the
        // names in scratch_.
        const ScratchFolder elsewhere;
        VMacResFile resources(elsewhere.WriteResources(L"kinds.RSR", R"(resource 'FMAP' 1 {
            kind 'TESS' mac_type='TESS' extension=".tes"
            kind 'TEXT' mac_type='TEXT' extension="TXT "
            kind 'COMA' mac_type='TEXT' extension="csv" flags=flagged
            kind 'BARE' extension=""
        })"),
                              VMacResFile::IfMissing::kFail);
        gFileKinds.Load(resources);
    }
    ~FilesFixture() override { gFileKinds = saved_kinds_; }

    const ScratchFolder scratch_;

private:
    // Initialised before the constructor body runs, so the copy holds the table as it was before
    // Load changes it.
    const VFileKindTable saved_kinds_ = gFileKinds;
};

inline std::span<const uint8_t> BytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

inline std::string TextOfBytes(std::span<const uint8_t> bytes) {
    return {bytes.begin(), bytes.end()};
}

inline std::string ReadResource(VResourceFile_base& file, OSType type, int16_t id) {
    return TextOfBytes(VLockedResource(file, type, id).Bytes());
}

}  // namespace oldpack
