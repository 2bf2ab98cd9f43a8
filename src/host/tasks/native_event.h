#pragma once

#include "abi/virtual_keys.h"
#include "host/tasks/orbis_event.h"

namespace oldpack {

/// The event made from a Windows message and the one that followed it, normally a key's WM_CHAR.
class VNativeEvent : public VOrbisEvent {
public:
    struct Messages {
        const MSG& native;
        const MSG& following;
        bool is_host_key;
    };

    VNativeEvent(const MSG& native, const MSG& following, bool is_host_key);

    [[nodiscard]] Messages GetNativeMessages() const { return {NativeMessage(), following_, is_host_key_}; }

    // The message of a key or a mouse button; all zero when the event is of another kind.
    [[nodiscard]] MSG GetKeyDownMessage() const;
    [[nodiscard]] MSG GetKeyUpMessage() const;
    [[nodiscard]] MSG GetCharMessage() const;
    [[nodiscard]] MSG GetMouseDownMessage() const;
    [[nodiscard]] MSG GetMouseUpMessage() const;
    [[nodiscard]] MSG GetDoubleClickMessage() const;
    [[nodiscard]] MSG GetRightMouseDownMessage() const;
    [[nodiscard]] MSG GetRightMouseUpMessage() const;
    [[nodiscard]] MSG GetRightDoubleClickMessage() const;

    /// A null event for messages other than keys, mouse buttons and the end of a composition.
    [[nodiscard]] static EventRecord TranslateNativeMessage(const MSG& native, const MSG& following);

    /// The character that a key would type without Ctrl, or the fallback character of that key.
    [[nodiscard]] static uint8_t CharFromVirtualKey(UINT virtual_key, LPARAM key_data, uint16_t modifiers);

    /// Adds kEventOptionKey to `modifiers` for a character above 127.
    static EventKey ConvertKeyChar(UINT virtual_key, wchar_t character, uint16_t& modifiers);

private:
    [[nodiscard]] MSG NativeMessageIf(std::initializer_list<UINT> messages) const;

    MSG following_;
    bool is_host_key_;
};

}  // namespace oldpack
