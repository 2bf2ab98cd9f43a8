// Reads 'XMNU' resources into text menus.

#include <algorithm>
#include <cwchar>

#include "core/is_one_of.h"
#include "views/menus/text_menu.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

// The fields after the text take 2 + 2 + 4 + 4 + 1 + 1 + 2 = 16 bytes, which leaves 32 for the
// text.
constexpr size_t kRecordSize = 48;
constexpr uint8_t kCheckableFlag = 0x80;

// Menus are stored with forms, so what they ask for is bounded: a few that name each other many times
// over would otherwise fill the memory.
constexpr size_t kMaxDepth = 16;
// A budget for one whole load, shared by the top menu and all its sub-menus.
constexpr int32_t kMaxItems = INT16_MAX;

// The reader moves forward with each call, so the fields must be read in exactly this order, gaps
// included.
struct ItemRecord {
    explicit ItemRecord(VResourceReader& resource) {
        text = resource.Text();
        icon = resource.I16();
        resource.Skip(sizeof(uint16_t));
        command = resource.I32();
        kind = resource.U32();
        checkable = resource.U8() & kCheckableFlag;
        resource.Skip(sizeof(uint8_t));
        parameter = resource.I16();
    }

    std::wstring text;
    int16_t icon;
    CommandID command;
    OSType kind;
    bool checkable;
    int16_t parameter;
};

/// Reads one menu with all its sub-menus.
class MenuLoader {
public:
    explicit MenuLoader(VResourceFile_base& file) : file_(file) {}

    void Load(VTextMenu& menu, int16_t id) {
        // open_ids_ holds the menus now being read, outermost first. LoadSubMenu checks it to stop
        // cycles: if 100 names 200 and 200 names 100, the inner 100 is refused. As the id is
        // removed at the end, two entries side by side may still name the same menu.
        open_ids_.push_back(id);
        // The records are all read before the first entry is added, so a menu takes its share of
        // the budget ahead of its sub-menus.
        for (const ItemRecord& record : ReadRecords(menu, id)) {
            if (VMenuItem* item = AddItem(menu, record)) item->SetParameter(record.parameter);
        }
        open_ids_.pop_back();
    }

private:
    std::vector<ItemRecord> ReadRecords(VTextMenu& menu, int16_t id) {
        VResourceReader resource(file_, FourCC("XMNU"), id);
        const std::wstring title = resource.Text();
        const CommandID command = resource.I32();
        // Cut to what is left of the budget: with 67 left, a menu of 100 records gives its first
        // 67.
        const int32_t count = std::min(resource.RecordCount(kRecordSize), items_left_);
        // A failed read returns before the menu's title or command is touched.
        if (!resource.Ok()) return {};

        menu.SetTitle(RemovePercentPrefix(title));
        if (!menu.GetCommand()) menu.SetCommand(command);
        items_left_ -= count;
        std::vector<ItemRecord> records;
        while (std::ssize(records) < count) records.emplace_back(resource);
        return records;
    }

    VMenuItem* AddItem(VTextMenu& menu, const ItemRecord& record) {
        const std::wstring text = RemovePercentPrefix(record.text);
        VMenuItemText* item = nullptr;
        switch (record.kind) {
            // Returns early, as a separator takes neither a check nor an icon. Load still sets its
            // parameter.
            case FourCC("LINE"): return &menu.AddItem<VMenuItemLine>();
            case FourCC("TEXT"): item = &menu.AddItem<VMenuItemText>(record.command, text); break;
            case FourCC("NAME"): item = &menu.AddItem<VMenuItemName>(record.command); break;
            case FourCC("HIER"):
                // For this kind the text is the sub-menu's resource id, not a label, so it is
                // passed on unaltered in the record.
                item = &menu.AddItem<VMenuItemSubText>(record.command, LoadSubMenu(menu, record));
                break;
            case FourCC("HCOL"): item = &menu.AddItem<VMenuItemSubColor>(record.command, text); break;
            case FourCC("HPAT"): item = &menu.AddItem<VMenuItemSubPattern>(record.command, text); break;
            case FourCC("FONT"):
            case FourCC("FNTT"):
                item = &menu.AddItem<VMenuItemSubFont>(record.command, text, record.kind == FourCC("FONT"));
                break;
            // A record of an unknown kind is dropped and the rest are still read.
            default: return nullptr;
        }
        // An entry that opens a sub-menu is not made checkable, even if its record asks for it.
        item->SetCheckable(record.checkable && !item->HasSubMenu());
        if (record.icon != 0) item->SetIcon(std::make_unique<VIcon>(&file_, record.icon));
        return item;
    }

    std::unique_ptr<VMenu> LoadSubMenu(VTextMenu& parent, const ItemRecord& record) {
        // "200" gives id 200. Text without a leading number gives 0, for which an empty sub-menu
        // is made.
        const auto id = static_cast<int16_t>(std::wcstol(record.text.c_str(), nullptr, 10));
        const bool is_open = IsOneOf(id, open_ids_);
        // The parent's id is already on the list, so at most 16 menus are open at once, the top
        // one included. The command must also be one that the parent can find.
        if (!parent.FindCommand(record.command) || is_open || open_ids_.size() == kMaxDepth) return nullptr;
        auto sub_menu = std::make_unique<VTextMenu>(&parent, record.command);
        if (id != 0) Load(*sub_menu, id);
        return sub_menu;
    }

    VResourceFile_base& file_;
    std::vector<int16_t> open_ids_;
    int32_t items_left_ = kMaxItems;
};

}  // namespace

void VTextMenu::ReadItems(VResourceFile_base* file, int16_t id) {
    // Each call makes a new loader, so the budget and the list of open menus start afresh.
    if (file && id != 0) MenuLoader(*file).Load(*this, id);
}

}  // namespace oldpack
