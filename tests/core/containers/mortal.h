#pragma once

#include <string>

#include "core/object.h"

/// An object that notes its death in a log.
class Mortal : public oldpack::VObject {
public:
    Mortal(char name, std::string& log) : name_(name), log_(log) {}
    ~Mortal() override { log_ += name_; }

private:
    char name_;
    std::string& log_;
};
