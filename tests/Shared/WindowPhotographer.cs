using System.Runtime.CompilerServices;
using Orvane.Desktop;

namespace Orvane.Testing;

/// <summary>
/// Draws the pictures that tests request. This file is compiled into each test project whose clients play the game.
/// </summary>
internal static class WindowPhotographer
{
    // Length in seconds of the extra frame in which cameras and widgets adapt to a new window size.
    private const float Instant = 0.0001f;

    // A process has only one window, but tests run in parallel.
    private static readonly Lock OneWindow = new();

    private static readonly string? Also = Environment.GetEnvironmentVariable("ORVANE_PICTURES_ALSO");

    private static readonly string[] Sizes = Environment
        .GetEnvironmentVariable("ORVANE_PICTURES_SIZES")
        ?.Split(',', StringSplitOptions.RemoveEmptyEntries)
        ?? [];

    [ModuleInitializer]
    internal static void Install() => TestClient.Photographer = Draw;

    private static void Draw(string file)
    {
        if (WindowSystem.UnavailableReason is { } obstacle)
            throw new TestFailure(obstacle);
        var before = (Screen.Width, Screen.Height, Time.LongestStep, Device.Current.Clipboard);
        List<(string Fault, string Where)> found = [];
        lock (OneWindow)
        {
            using var window = new GameWindow("Orvane", hidden: true);
            Screen.Resize(before.Width, before.Height);
            Look("", ".also");
            foreach (string size in Sizes)
            {
                int[] sides = [.. size.Split('x').Select(int.Parse)];
                Resize(sides[0], sides[1]);
                Look("." + size, null);
            }

            void Look(string ending, string? endingAlso)
            {
                string where = $"{Screen.Width}x{Screen.Height}";
                Save(window, file + ending);
                found.AddRange(ScreenInspector.Faults().Select(fault => (fault, where)));
                if (string.IsNullOrEmpty(Also))
                    return;
                using var translation = new Translation(Also);
                if (endingAlso != null)
                    Save(window, file + endingAlso);
                found.AddRange(ScreenInspector.Faults().Concat(translation.Left).Select(fault => (fault, where)));
            }
        }

        (Time.LongestStep, Device.Current.Clipboard) = (before.LongestStep, before.Clipboard);
        if (Sizes.Length > 0)
            Resize(before.Width, before.Height);
        File.Delete(file + ".txt");
        if (found.Count > 0)
        {
            File.WriteAllLines(
                file + ".txt",
                found.Distinct().GroupBy(one => one.Fault, one => one.Where).Select(Line)
            );
        }
    }

    private static string Line(IGrouping<string, string> fault) =>
        fault.Count() > Sizes.Length ? fault.Key : $"{fault.Key} (at {string.Join(", ", fault)})";

    private static void Resize(int width, int height)
    {
        Screen.Resize(width, height);
        Ui.Layout();
        Client.Current.Frame(Instant);
    }

    private static void Save(GameWindow window, string file)
    {
        // The real letters have other widths than the estimated ones, so dependent widgets need another layout pass.
        Ui.Layout();
        using var picture = window.Capture();
        picture.Save(file + ".png");
    }
}
