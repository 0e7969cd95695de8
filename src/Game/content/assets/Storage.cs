namespace Orvane.Game;

/// <summary>
/// Writes into the game's data folder. A full disk or an invalid path must never stop the game, but only cost the file.
/// </summary>
internal static class Storage
{
    /// <summary>Returns true if the disk or its access rights have caused the error.</summary>
    public static bool IsDiskError(Exception? failure) => failure is IOException or UnauthorizedAccessException;

    /// <summary>
    /// Runs a write that the game can do without. If the disk refuses it, logs a warning and returns false.
    /// </summary>
    /// <param name="what">What is done, for the warning: "save the configuration".</param>
    public static bool Try(string what, Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception failure) when (IsDiskError(failure))
        {
            Log.Warning($"Could not {what}: {failure.Message}");
            return false;
        }
    }

    /// <summary>
    /// Returns the full path of a file that a reply names. Returns null if the file would not be inside the folder, so
    /// that no reply can overwrite other files.
    /// </summary>
    public static string? Resolve(string folder, string? relativePath)
    {
        if (string.IsNullOrWhiteSpace(relativePath) || relativePath.Contains('\0'))
            return null;

        string[] strParts = relativePath.Split('/', '\\');
        bool hasFileName = strParts[^1] is not ("" or ".");
        if (strParts.Contains("..") || !hasFileName)
            return null;

        string strPath = Path.Join(folder, relativePath);
        return AtomicFile.IsInside(strPath, folder) ? strPath : null;
    }

    /// <summary>Deletes a folder with all its files, if there is one at the path.</summary>
    public static void RemoveFolderAt(string path)
    {
        if (Directory.Exists(path))
            Directory.Delete(path, recursive: true);
    }
}
