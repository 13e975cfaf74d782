#include "engine/scene/ContentCheck.h"
#include "tests/fixture/GameTest.h"

class ContentTests : public GameTest {};

TEST_F(ContentTests, EveryFileIsSound) { Engine::CheckContent(); }
