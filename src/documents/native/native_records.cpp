/*
 * Decodes the byte stream of a native document into a StoredDocument, without a sheet. Reader goes
 * through the stream once, front to back: most parts have no tags, so each read must consume
 * exactly what belongs to it or everything after it shifts. Lengths around cells and styles, and
 * end positions around the closing blocks, let it pass over additions it does not know. The older
 * kind has no record lengths but a few fields of its own, and the version decides whether titles
 * and cell styles are present. Damage is reported by throwing, through CheckData and CheckStream.
 */
#include "documents/native/native_records.h"

#include <unordered_map>

#include "documents/native/native_format.h"
#include "model/stored_data.h"
#include "sheet/controls/control_cell.h"
#include "sheet/links/cell_stream.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/pictures/picture_list.h"
#include "values/streams/stream.h"
#include "views/grid/grid_lines.h"

namespace native_format {
namespace {

constexpr uint32_t kFirstVersionWithTitles = 2;
constexpr uint32_t kFirstVersionWithCellStyles = 4;

// The bytes of one entry in ReadSizes: 4 for the line, 4 for the size in twips and 1 for the shown
// flag.
constexpr int32_t kStoredLineSize = 9;
constexpr int32_t kShortestStoredCell = 14;

/// Gives cells of equal style one object.
class StylePool {
public:
    // The hash only picks a sharer, which then gets the full style. Equal styles have equal parts
    // and so meet in the same one, while styles that differ only in a field left out of the hash
    // also land there. A field added here must therefore be one that equal styles agree on.
    tsStyleRef ObjectFor(const tsCellStyle& style) {
        size_t hash = GetStyleFace(style.font.face);
        for (const uint32_t part :
             {style.back_color.even, style.font.text_color.even, uint32_t{style.font.id},
              uint32_t{style.font.size}, uint32_t{style.formats.numeric}, uint32_t{style.formats.date_time},
              uint32_t{style.style_sheet}, static_cast<uint32_t>(style.placement.horizontal),
              static_cast<uint32_t>(style.locked)}) {
            hash = hash * 31 + part;
        }
        return sharers_[hash].ObjectFor(style);
    }

private:
    std::unordered_map<size_t, tsStyleSharer> sharers_;
};

class Reader {
public:
    // Consumes the magic, so Read goes on with the version. The comparison is direct, which relies
    // on CheckDocumentStart having set the byte order.
    explicit Reader(VStream& stream)
        : stream_(stream), older_kind_(stream.GetUnsignedLong() == kOlderMagic) {}

    StoredDocument Read() {
        document_.version = stream_.GetUnsignedLong();
        document_.info.ReadFromStream(stream_);
        ReadGrid();
        // The code is consumed whether or not a linked range follows; the writer puts 0 there for
        // none.
        if (stream_.GetUnsignedLong() == kLinkedRangeCode)
            document_.linked_range = std::make_shared<tsLinkedRange>(stream_);
        ReadCells();
        ReadLists();
        ReadView();
        // Has to wait for ReadView, where the older kind may still raise the line counts. Dropping
        // earlier would lose cells in the added part.
        DropCellsOutside();
        ReadBlocks();
        // The move is needed because document_ is a member and holds cells that cannot be copied.
        // It leaves the reader empty, so Read works once.
        return std::move(document_);
    }

private:
    bool ReadFlag() { return stream_.GetByte() != 0; }

    int32_t ReadSize() {
        return static_cast<int32_t>(
            std::min<double>(PixelsFromTwips(stream_.GetUnsignedLong()), kLargestLineSize));
    }

    // Accepts 0 but refuses negative counts and anything from kEndOfSheet on, so line numbers
    // within the grid stay below that mark.
    int32_t ReadLineCount() {
        const int32_t count = stream_.GetLong();
        CheckData(stream_.Ok() && count >= 0 && count < kEndOfSheet);
        return count;
    }

    /// Passes over what a newer writer has added before `end`.
    void SkipTo(uint64_t end) {
        // An end before the current position means that the body has read beyond its own record;
        // one after the stream's size means that the stream was cut off.
        CheckData(stream_.Ok() && end >= stream_.GetPosition() && end <= stream_.GetSize());
        stream_.SetPosition(static_cast<uint32_t>(end));
    }

    template <typename Function>
    void ReadRecord(Function read_body) {
        // Without lengths the body itself has to consume the record exactly.
        if (older_kind_) return read_body();
        const uint64_t start = stream_.GetPosition();
        // The length includes its own 4 bytes: a record at 100 with length 40 ends at 140, and its
        // body starts at 104. The sum is 64 bits wide, so a huge length cannot wrap round to a
        // position that looks valid.
        const uint64_t end = start + stream_.GetUnsignedLong();
        read_body();
        SkipTo(end);
    }

    void ReadGrid() {
        for (const Axis axis : kBothAxes) document_.lines[axis].count = ReadLineCount();
        for (const Axis axis : kBothAxes) document_.lines[axis].header_twips = stream_.GetUnsignedWord();
        for (const Axis axis : kBothAxes) document_.lines[axis].default_size = ReadSize();
        if (!older_kind_) document_.restricted = stream_.GetLong() != 0;
        CheckStream(stream_);
        for (const Axis axis : kBothAxes) {
            ReadSizes(axis);
            if (document_.version >= kFirstVersionWithTitles) ReadTitles(axis);
        }
    }

    void ReadSizes(Axis axis) {
        for (int32_t left = ReadCount(stream_, kStoredLineSize); left > 0; --left) {
            // Braces evaluate from left to right, which the order of the fields in the stream
            // depends on. The same holds for the other braced reads in this class.
            document_.lines[axis].sizes.push_back({stream_.GetLong(), ReadSize(), ReadFlag()});
        }
    }

    void ReadTitles(Axis axis) {
        for (int32_t left = ReadCount(stream_, sizeof(int32_t)); left > 0; --left) {
            StoredTitle& stored = document_.lines[axis].titles.emplace_back();
            stored.line = stream_.GetLong();
            stored.title.LoadFromStream(stream_);
            // Checked after each title, so a stream that fails stops the loop at once.
            CheckStream(stream_);
        }
    }

    void ReadCells() {
        StylePool styles;
        const int32_t count = ReadCount(stream_, kShortestStoredCell);
        document_.cells.reserve(count);
        for (int32_t left = count; left > 0; --left) {
            auto& [position, cell] = document_.cells.emplace_back();
            ReadRecord([&] {
                position = {stream_.GetLong(), stream_.GetLong()};
                const OSType code = stream_.GetUnsignedLong();
                cell = code == tsControlSettings::kCode
                           ? std::make_unique<tsControlCell>(tsControlSettings::Read(stream_))
                           : ReadCellOfKind(code, position, stream_);
                // Null stands for a cell that could not be made from its code, and the next step
                // uses the cell without asking.
                CheckData(cell != nullptr);
            });
            // The version is tested first because older versions have no flag byte here; reading
            // one would shift all that follows. The style has a record of its own, and the pool
            // lets cells of equal style share the object.
            if (document_.version >= kFirstVersionWithCellStyles && ReadFlag()) {
                ReadRecord([&] {
                    cell->SetStyleObject(styles.ObjectFor(ReadCellStyle(stream_, tsStyleForm::kWithVersion)));
                });
            }
            CheckStream(stream_);
        }
    }

    /// A host may have lowered the grid since they were stored.
    void DropCellsOutside() {
        const tsRange grid{1, 1, document_.lines[Axis::kColumns].count, document_.lines[Axis::kRows].count};
        std::erase_if(document_.cells, [&](const StoredCell& cell) { return !grid.Contains(cell.position); });
    }

    // The order is that of WriteLists in the writer. Nothing in the stream marks where one list
    // ends, so the two must change together.
    void ReadLists() {
        tsDocumentStyles& styles = document_.styles;
        document_.cell_names.Read(stream_);
        styles.custom_formats.Read(stream_);
        document_.edges.Read(stream_);
        styles.default_cell = ReadCellStyle(stream_, tsStyleForm::kWithVersion);
        document_.saved_selection.Read(stream_);
        styles.fonts.Read(stream_);
        styles.input_filters.Read(stream_);
        document_.pictures = ReadPictures(stream_);
        ReadPrinting();
        styles.range_styles.Read(stream_);
        styles.style_sheets.Read(stream_);
    }

    void ReadPrinting() {
        if (stream_.GetUnsignedLong() == VPrintSession::kTag) {
            document_.print_session = std::make_unique<VPrintSession>();
            CheckData(IsPrintSessionLoaded(document_.print_session->LoadFromStream(stream_)));
        }
        document_.print_settings.ReadFromStream(stream_);
    }

    void ReadView() {
        PerAxis<tsGridLines>& grid_lines = document_.grid_lines;
        document_.grid_lines_shown = ReadFlag();
        stream_.GetByte();  // Reserved.
        for (const Axis between : kRowsFirst) grid_lines[between].shown = ReadFlag();
        for (const Axis between : kRowsFirst) grid_lines[between].pattern = stream_.GetByte();
        for (const Axis between : kRowsFirst) grid_lines[between].color = stream_.GetUnsignedLong();
        document_.pictures_shown = ReadFlag();
        document_.page_breaks_shown = ReadFlag();
        for (const Axis axis : kBothAxes) document_.lines[axis].headers_shown = ReadFlag();
        for (const Axis axis : kBothAxes) document_.lines[axis].scroll_bar_shown = ReadFlag();
        CheckStream(stream_);
        // This byte exists only in the older kind, between the scroll bar flags and the default
        // header style.
        if (older_kind_) document_.menu_bar_shown = ReadFlag();
        document_.styles.default_header = ReadCellStyle(stream_, tsStyleForm::kWithVersion);
        for (int32_t left = ReadCount(stream_, kStoredRangeSize); left > 0; --left)
            document_.selection.push_back(ReadRange(stream_));
        // Not checked against the grid here; that happens when the cell is set in the sheet.
        document_.current_cell = {stream_.GetLong(), stream_.GetLong()};
        if (older_kind_) ReadShownGrid();
    }

    /// What is shown may be larger than the grid, which then has to grow: what somebody types must have a
    /// place in it.
    void ReadShownGrid() {
        const tsCellPosition end{ReadLineCount(), ReadLineCount()};
        // Only ever raises a count: a grid of 50 rows with 80 shown becomes 80, and one of 100
        // stays at 100.
        for (const Axis axis : kBothAxes)
            document_.lines[axis].count = std::max(document_.lines[axis].count, end[axis]);
        document_.shown_grid_end = end;
    }

    void ReadBlocks() {
        while (const OSType tag = stream_.GetUnsignedLong()) {
            // Unlike a record's length, this is a position in the stream.
            const uint32_t end = stream_.GetUnsignedLong();
            const bool known = ReadBlock(tag, end);
            // A known block must have a valid end. An unknown tag with an end of 0 has no body to
            // pass over, so reading goes on right after the two numbers.
            if (known || end != 0) SkipTo(end);
        }
        CheckStream(stream_);
    }

    /// False for a tag that only newer documents have.
    bool ReadBlock(OSType tag, uint32_t end) {
        for (const Axis axis : kBothAxes) {
            if (tag == kSplitsTag[axis]) return document_.lines[axis].splits.Read(stream_, end), true;
            if (tag == kPageBreaksTag[axis]) return ReadPageBreaks(axis), true;
        }
        if (tag == kFrozenPanesTag) return document_.freeze.Read(stream_), true;
        if (tag == kPreferencesTag) return ReadPreferences(end), true;
        return false;
    }

    void ReadPageBreaks(Axis axis) {
        for (int32_t left = ReadCount(stream_, sizeof(int32_t)); left > 0; --left)
            document_.lines[axis].page_breaks.push_back(stream_.GetLong());
    }

    void ReadPreferences(uint32_t end) {
        document_.preferences = {{ReadFlag(), ReadFlag()}, ReadFlag(), ReadFlag()};
        // A block that stops after the four flags has no zoom, which then stays at 100.
        if (stream_.GetPosition() < end) document_.zoom = stream_.GetLong();
    }

    VStream& stream_;
    const bool older_kind_;
    StoredDocument document_;
};

}  // namespace

StoredDocument ReadRecords(VStream& stream) {
    return Reader(stream).Read();
}

}  // namespace native_format
