namespace Orvane.Engine;

/// <summary>The keys, by their place on an American keyboard, and gamepad buttons that the game tells apart.</summary>
public enum Key
{
    None,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Semicolon, Quote, Comma, Period, Slash, LeftBracket, RightBracket, Backslash,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    Space, Enter, Escape, Tab, Backspace, Delete, Home, End, PageUp, PageDown,
    Left, Right, Up, Down,
    Shift, Control,
    PadSouth, PadEast, PadWest, PadNorth, PadLeftShoulder, PadRightShoulder, PadLeftTrigger, PadRightTrigger, PadStart, PadSelect,
    PadLeftThumb,
    PadLeft, PadRight, PadUp, PadDown,
    PadPageUp, PadPageDown, PadRightThumb,
}
