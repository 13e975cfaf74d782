#pragma once

// Gives the dialogue scripts their commands and functions.
class YarnBridge {
public:
    // All merchants offer their full stock again.
    static void RestockAllShops();
};
