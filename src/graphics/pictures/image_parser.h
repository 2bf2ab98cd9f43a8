#pragma once

#include <memory>

#include "core/errors.h"
#include "graphics/pictures/image_kind.h"

namespace oldpack {

class VEmfData;
class VFile;
class VPictData;
class VStream;

/// Reads the picture in a stream, which it doesn't own. By itself it stands for the kinds that are known but
/// can't be read: it refuses to open.
class VImageParser {
public:
    VImageParser(VStream& stream, bool has_file_header)
        : stream_(stream), has_file_header_(has_file_header) {}
    virtual ~VImageParser() = default;

    virtual VError Open() { return kErrorNotSupported; }
    virtual void Close() {}

    /// The picture as a value of that form. No parser converts, so both answer null.
    virtual std::unique_ptr<VPictData> CreatePictData();
    virtual std::unique_ptr<VEmfData> CreateEmfData();

protected:
    VStream& stream_;
    bool has_file_header_;
};

/// Null for a kind that has no parser.
std::unique_ptr<VImageParser> NewImageParser(ImageKind kind, VStream& stream, bool has_file_header);

/// What the parser for the file's type makes of it; null when there is none.
std::unique_ptr<VPictData> ParsePictFile(VFile& file);
std::unique_ptr<VEmfData> ParseEmfFile(VFile& file);

}  // namespace oldpack
