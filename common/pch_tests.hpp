// Precompiled for the tests.
#pragma once
#include "common/pch.hpp"

#include <gtest/gtest.h>
