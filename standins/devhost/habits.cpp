/*
 * Searches TESSERA_HOST for a substring, so "errors,names" turns on both habits.
 */
#include "devhost/habits.h"

#include <cstdlib>

namespace devhost {

bool HasHabit(std::string_view habit) {
    const char* habits = std::getenv("TESSERA_HOST");
    return habits && std::string_view(habits).find(habit) != std::string_view::npos;
}

}  // namespace devhost
