// Gives a target a source while its folder has none.
