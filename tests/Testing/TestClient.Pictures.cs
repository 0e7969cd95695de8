using System.Runtime.CompilerServices;

namespace Orvane.Testing;

// Every step of a test can be saved as a picture: "./test --filter Shop --pictures DIR". Nothing is drawn without that
// option.
public partial class TestClient
{
    private static readonly string? PictureFolder = Environment.GetEnvironmentVariable("ORVANE_PICTURES");

    /// <summary>Draws the current client into a file, and adds the file extension to the given path.</summary>
    public static Action<string>? Photographer { get; set; }

    /// <summary>
    /// Waits until animations have ended. If pictures were requested, draws what the player sees as DIR/FILE/name.png.
    /// </summary>
    /// <param name="afterSeconds">
    /// Seconds to wait. They also pass without pictures, so that a test always runs the same way.
    /// </param>
    public void Picture(string name, float afterSeconds = 0.5f, [CallerFilePath] string testFile = "")
    {
        Wait(afterSeconds);
        Draw(Path.Combine(Path.GetFileNameWithoutExtension(testFile), name));
    }

    private string Draw(string name)
    {
        if (string.IsNullOrEmpty(PictureFolder) || Photographer == null)
            return "";
        Client.MakeCurrent();
        string file = Path.Combine(PictureFolder, name);
        Photographer(file);
        return $"\nPicture: {file}.png";
    }
}
