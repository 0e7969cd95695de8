namespace Orvane.Dev;

/// <summary>
/// The developers' scenes and templates. Their bundle lies beside the built content, so that no player gets it.
/// </summary>
public static class DevContent
{
    public static string FileBeside(string contentFolder) => Path.TrimEndingDirectorySeparator(contentFolder) + "-dev";

    /// <summary>Their layouts need every other bundle open. An installed game has none, and nothing happens.</summary>
    public static void Open(string contentFolder)
    {
        if (File.Exists(FileBeside(contentFolder)))
            Bundle.FromBytes("dev", File.ReadAllBytes(FileBeside(contentFolder)));
    }
}
