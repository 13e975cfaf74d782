TEST(Placeholder, Links) {}
