#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "abi/four_cc.h"
#include "core/errors.h"
#include "core/object.h"

namespace oldpack {

class VFolder;

/// The common part of VFile and VFolder: a Windows path of any length, and the remembered answer to
/// whether it names an item of the object's kind. The disk is examined once, until ResetState.
class VPath : public VObject {
public:
    enum class State {
        kUnexamined,
        kMissing,
        kOtherKind,  ///< A folder where a file is meant, or the reverse.
        kExists,
        kOpenForReading,
        kOpenForWriting,
        kOpenForBoth,
        kOpenShared,
    };

    [[nodiscard]] virtual bool IsFolder() const = 0;

    /// A relative path that is found becomes a full one.
    bool Exists();
    bool ExistsAsOtherKind() { return GetState() == State::kOtherKind; }
    State GetState();
    void ResetState() { state_ = State::kUnexamined; }

    /// The text as it is held: a folder's ends with "\", and a file's lacks the extension.
    [[nodiscard]] const std::wstring& GetPathString() const { return path_; }
    /// The text that names the item to the system: the path string and the extension.
    [[nodiscard]] std::wstring GetSystemPath() const { return path_ + GetExtension(); }
    /// The system path of a file; the canonical path of a folder.
    [[nodiscard]] virtual std::wstring GetFullPath() const { return GetSystemPath(); }
    /// The last component, without a file's extension.
    [[nodiscard]] std::wstring GetName() const;
    /// With its dot; empty when there is none.
    [[nodiscard]] virtual std::wstring GetExtension() const { return {}; }
    /// A root is its own parent. Null for an empty path.
    [[nodiscard]] std::unique_ptr<VFolder> GetParent() const;

    /// Shows the item in a shell window, or, if asked, the first item inside a folder. True in that case
    /// only.
    bool RevealInShell(bool select_first_item = false);

    /// Lets every user read and write the item.
    VError GrantAccessToEveryone();
    /// Whether the item's access list lets this thread write to it.
    bool CanWrite();

protected:
    explicit VPath(std::wstring_view path) : path_(path) {}
    VPath(const VPath& other) : VObject(), path_(other.path_), state_(other.state_) {}

    /// Takes the text of a system path, in the form that the subclass holds.
    virtual void SetPathText(std::wstring_view path) = 0;

    std::wstring path_;
    State state_ = State::kUnexamined;
};

}  // namespace oldpack
