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

    // A process can have only one window, but tests run in parallel.
    private static readonly Lock WindowLock = new();

    // A second language in which each picture is drawn, or null.
    private static readonly string? SecondLanguage = Environment.GetEnvironmentVariable("ORVANE_PICTURES_ALSO");

    // Other window sizes in which each picture is drawn, such as "960x720".
    private static readonly string[] OtherSizes = Environment
        .GetEnvironmentVariable("ORVANE_PICTURES_SIZES")
        ?.Split(',', StringSplitOptions.RemoveEmptyEntries)
        ?? [];

    [ModuleInitializer]
    internal static void Install() => TestClient.Photographer = Draw;

    /// <summary>
    /// Draws the current client into a file, and again in the other language and sizes. A text file lists what looks
    /// wrong.
    /// </summary>
    /// <param name="file">The path of the picture without its extension.</param>
    private static void Draw(string file)
    {
        if (WindowSystem.UnavailableReason is { } reason)
            throw new TestFailure(reason);

        int width = Screen.Width;
        int height = Screen.Height;
        float longestStep = Time.LongestStep;
        var clipboard = Device.Current.Clipboard;
        var faults = new List<(string Fault, string Size)>();
        lock (WindowLock)
        {
            using var window = new GameWindow("Orvane", hidden: true);
            Screen.Resize(width, height);
            DrawInAllLanguages(window, file, file + ".also", faults);
            foreach (string size in OtherSizes)
            {
                string[] sides = size.Split('x');
                Resize(int.Parse(sides[0]), int.Parse(sides[1]));
                DrawInAllLanguages(window, $"{file}.{size}", fileInSecondLanguage: null, faults);
            }
        }

        // The window has changed these settings.
        Time.LongestStep = longestStep;
        Device.Current.Clipboard = clipboard;
        if (OtherSizes.Length > 0)
            Resize(width, height);

        string list = file + ".txt";
        File.Delete(list);
        if (faults.Count > 0)
        {
            var sizesOfFaults = faults.Distinct().GroupBy(fault => fault.Fault, fault => fault.Size);
            File.WriteAllLines(list, sizesOfFaults.Select(Describe));
        }
    }

    /// <param name="fileInSecondLanguage">Null if the second language is only checked and not drawn.</param>
    private static void DrawInAllLanguages(
        GameWindow window,
        string file,
        string? fileInSecondLanguage,
        List<(string Fault, string Size)> faults
    )
    {
        string size = $"{Screen.Width}x{Screen.Height}";
        Save(window, file);
        faults.AddRange(ScreenInspector.Faults().Select(fault => (fault, size)));
        if (string.IsNullOrEmpty(SecondLanguage))
            return;

        using var translation = new Translation(SecondLanguage);
        if (fileInSecondLanguage != null)
            Save(window, fileInSecondLanguage);
        faults.AddRange(ScreenInspector.Faults().Concat(translation.Left).Select(fault => (fault, size)));
    }

    /// <summary>Names the sizes in which a fault appears, unless it appears in all of them.</summary>
    private static string Describe(IGrouping<string, string> sizesOfFault)
    {
        bool isInAllSizes = sizesOfFault.Count() > OtherSizes.Length;
        return isInAllSizes ? sizesOfFault.Key : $"{sizesOfFault.Key} (at {string.Join(", ", sizesOfFault)})";
    }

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
