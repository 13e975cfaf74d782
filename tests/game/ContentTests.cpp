#include "game/core/ContentKinds.h"
#include "tests/game/WorldTest.h"

class ContentTests : public WorldTest {};

TEST_F(ContentTests, EveryFileIsSound) { Content::CheckAll(); }
