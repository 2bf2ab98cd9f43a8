#include "support/scripted_pointer.h"

#include <algorithm>
#include <utility>

#include "abi/event_record.h"

// The entries of this program's import table.
extern "C" {
extern void* __imp_GetAsyncKeyState;  // NOLINT
extern void* __imp_GetCursorPos;      // NOLINT
}

namespace {

/// How often each point is seen: whoever begins to follow the pointer asks a few times before.
constexpr int kQuestionsPerPoint = 3;

std::vector<POINT> gPath;
int gQuestions = 0;
bool gIsHeld = false;

size_t Place() {
    return static_cast<size_t>(gQuestions / kQuestionsPerPoint);
}

SHORT WINAPI AnswerKeyState(int key) {
    if (key == VK_RBUTTON) return 0;
    if (key != VK_LBUTTON) return static_cast<SHORT>(::GetKeyState(key) & 0x8000);
    if (gIsHeld) ++gQuestions;
    gIsHeld = gIsHeld && Place() < gPath.size();
    return gIsHeld ? SHRT_MIN : 0;
}

BOOL WINAPI AnswerCursorPos(POINT* point) {
    *point = gPath.empty() ? POINT{} : gPath[std::min(Place(), gPath.size() - 1)];
    return TRUE;
}

void* Replace(void*& entry, void* function) {
    DWORD protection = 0;
    ::VirtualProtect(&entry, sizeof entry, PAGE_READWRITE, &protection);
    return std::exchange(entry, function);
}

void* gKeyState = nullptr;
void* gCursorPos = nullptr;

}  // namespace

ScriptedPointer::ScriptedPointer() {
    gKeyState = Replace(__imp_GetAsyncKeyState, reinterpret_cast<void*>(AnswerKeyState));
    gCursorPos = Replace(__imp_GetCursorPos, reinterpret_cast<void*>(AnswerCursorPos));
}

ScriptedPointer::~ScriptedPointer() {
    Replace(__imp_GetAsyncKeyState, gKeyState);
    Replace(__imp_GetCursorPos, gCursorPos);
}

void ScriptedPointer::Drag(devhost::AreaUser& user, const std::vector<POINT>& path, uint16_t modifiers) {
    gPath = path;
    // One by one: two at once would be a rectangle, whose sides a mirrored window exchanges.
    for (POINT& point : gPath) ::ClientToScreen(user.Window().Handle(), &point);
    gQuestions = 0;
    gIsHeld = (modifiers & kEventControlKey) == 0;
    user.PressButton(path.front(), modifiers);
    gIsHeld = false;
    gQuestions = static_cast<int>(path.size()) * kQuestionsPerPoint;
    user.ReleaseButton(path.back(), modifiers);
}
