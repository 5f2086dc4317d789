#pragma once

#include "engine/temporary_folder.h"

namespace test {

using engine::TemporaryFolder;

}  // namespace test
