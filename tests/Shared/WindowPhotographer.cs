using System.Runtime.CompilerServices;
using Orvane.Desktop;

namespace Orvane.Testing;

/// <summary>Draws the pictures that tests ask for. It is compiled into each test project whose clients play the game.</summary>
internal static class WindowPhotographer
{
    // A process has one window, and tests run side by side.
    private static readonly Lock OneWindow = new();

    [ModuleInitializer]
    internal static void Install() => TestClient.Photographer = Draw;

    private static void Draw(string file)
    {
        if (WindowSystem.Obstacle is { } obstacle)
            throw new TestFailure(obstacle);
        var before = (Screen.Width, Screen.Height, Time.LongestStep, Device.Current.Clipboard, Localization.Language);
        lock (OneWindow)
        {
            using var window = new GameWindow("Orvane", hidden: true);
            Screen.Resize(before.Width, before.Height);
            Save(window, file + ".png");
            if (Environment.GetEnvironmentVariable("ORVANE_PICTURES_ALSO") is { Length: > 0 } language)
            {
                Localization.Language = language;
                Save(window, file + ".also.png");
                Localization.Language = before.Language;
            }
        }

        (Time.LongestStep, Device.Current.Clipboard) = (before.LongestStep, before.Clipboard);
    }

    private static void Save(GameWindow window, string file)
    {
        // The real letters are wider or narrower than the estimated ones, and what depends on them follows a pass later.
        Ui.Layout();
        using var picture = window.Capture();
        picture.Save(file);
    }
}
