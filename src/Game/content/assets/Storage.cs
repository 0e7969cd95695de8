namespace Orvane.Game;

/// <summary>
/// The game's writes into its data folder, where a full disk or a hostile path must cost only the one file.
/// </summary>
internal static class Storage
{
    public static bool IsRefusal(Exception? failure) => failure is IOException or UnauthorizedAccessException;

    /// <summary>
    /// Runs a write that the game can do without; false, with a line in the log, when the disk refuses it.
    /// </summary>
    public static bool Try(string what, Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception failure) when (IsRefusal(failure))
        {
            Log.Warning($"Could not {what}: {failure.Message}");
            return false;
        }
    }

    /// <summary>
    /// The file that a path from a reply names; null unless it lies strictly inside the folder and takes no step up.
    /// </summary>
    public static string? Resolve(string folder, string? relativePath)
    {
        if (string.IsNullOrWhiteSpace(relativePath) || relativePath.Contains('\0'))
            return null;

        var vSteps = relativePath.Split('/', '\\');
        var strPath = Path.Join(folder, relativePath);
        return vSteps.Contains("..") || vSteps[^1] is "" or "." || !AtomicFile.IsInside(strPath, folder)
            ? null
            : strPath;
    }

    /// <summary>Clears the place of a file at which a folder stands.</summary>
    public static void RemoveFolderAt(string path)
    {
        if (Directory.Exists(path))
            Directory.Delete(path, recursive: true);
    }
}
