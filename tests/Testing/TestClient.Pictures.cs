using System.Runtime.CompilerServices;

namespace Orvane.Testing;

// Any step of a test can be looked at: "./test --filter Shop --pictures DIR". Without that option nothing is drawn.
public partial class TestClient
{
    private static readonly string? PictureFolder = Environment.GetEnvironmentVariable("ORVANE_PICTURES");

    /// <summary>Draws the current client into a file, whose ending it adds.</summary>
    public static Action<string>? Photographer { get; set; }

    /// <summary>
    /// Lets motions end and, if pictures were asked for, draws what the player sees as DIR/FILE/name.png.
    /// </summary>
    /// <param name="afterSeconds">They pass in either case, so that a test runs alike with and without
    /// pictures.</param>
    public void Picture(string name, float afterSeconds = 0.5f, [CallerFilePath] string testFile = "")
    {
        Pass(afterSeconds);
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
