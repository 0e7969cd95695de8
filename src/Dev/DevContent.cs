namespace Orvane.Dev;

/// <summary>
/// Opens the developer scenes and templates. The build writes them to a file beside the content folder and not into it,
/// so that they are not installed with the game.
/// </summary>
public static class DevContent
{
    /// <summary>
    /// The folder with the source files of the content. Programs are always four folders below the repository.
    /// </summary>
    public static string SourceFolder { get; } =
        Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content"));

    /// <summary>Returns the path of the file with the developer content.</summary>
    public static string FileBeside(string contentFolder) => Path.TrimEndingDirectorySeparator(contentFolder) + "-dev";

    /// <summary>
    /// Opens the developer content if it exists. Open all other content before, because the developer scenes use it.
    /// </summary>
    public static void Open(string contentFolder)
    {
        string file = FileBeside(contentFolder);
        if (File.Exists(file))
            Bundle.FromBytes("dev", File.ReadAllBytes(file));
    }
}
