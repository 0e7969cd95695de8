using System.Diagnostics;

namespace Orvane.Desktop.Tests;

/// <summary>
/// Presses real keys and mouse buttons on the virtual screen, with the program xdotool. All actions that are sent
/// together usually arrive within one frame of the game.
/// </summary>
internal static class RealInput
{
    public const int LeftMouseButton = 1;
    public const int RightMouseButton = 3;

    /// <summary>Sends actions to a window and waits until the last one has been sent.</summary>
    public static void Send(string windowTitle, params IEnumerable<string[]> actions)
    {
        using var sender = BeginToSend(windowTitle, actions);
        sender.WaitForExit();
    }

    /// <summary>Starts to send actions to a window. The returned process ends after the last one.</summary>
    public static Process BeginToSend(string windowTitle, params IEnumerable<string[]> actions) =>
        Process.Start("xdotool", ["search", "--name", windowTitle, .. actions.SelectMany(action => action)]);

    /// <summary>Moves the mouse to a place in the window. The unit is pixels from the top left corner.</summary>
    public static string[] MoveMouse(int x, int y = 360) => ["mousemove", "--window", "%1", $"{x}", $"{y}"];

    public static string[] Click(int x, int y = 360, int button = LeftMouseButton) =>
        [.. MoveMouse(x, y), "click", "--window", "0", $"{button}"];

    /// <summary>Types a text, one letter every few milliseconds.</summary>
    public static string[] Type(string text, int millisecondsPerLetter = 0) =>
        ["type", "--args", "1", "--delay", $"{millisecondsPerLetter}", text];

    /// <summary>
    /// Presses keys, which are separated by spaces. A key is given by its name, such as "ctrl+a", or by the number of
    /// its place on the keyboard.
    /// </summary>
    public static string[] Press(string keys)
    {
        // Two presses of the same key within a millisecond count as one, because some input methods send each press
        // twice.
        return [.. keys.Split(' ').SelectMany(key => (string[])["key", "--delay", "4", key])];
    }
}
