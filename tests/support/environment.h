#pragma once

#include <gtest/gtest.h>

/// Starts what all tests need before the first of them, and stops it after the last.
testing::Environment* NewTestEnvironment();
