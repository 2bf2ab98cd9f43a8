#pragma once

/// The class framework: values, containers, files, painters and views.
namespace oldpack {}

// The plug-in's own classes are global, and use the framework's names unqualified.
using namespace oldpack;
