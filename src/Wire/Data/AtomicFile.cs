namespace Orvane.Wire;

/// <summary>Writes files so that a crash leaves either the old content or the new, never a torn one.</summary>
public static class AtomicFile
{
    private const int MostTries = 50;

    private static readonly TimeSpan BetweenTries = TimeSpan.FromMilliseconds(20);

    public static void Write(string path, byte[] content, bool isForAll = false) =>
        Write(path, file => file.Write(content), isForAll);

    /// <summary>
    /// Fills a file beside the target and then moves it into place. Its owner alone may read it, unless it is for all.
    /// </summary>
    public static void Write(string path, Action<Stream> fill, bool isForAll = false)
    {
        path = Path.GetFullPath(path);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        var beside = $"{path}.{Guid.NewGuid():N}.tmp";
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!isForAll && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;

        try
        {
            using (var file = new FileStream(beside, options))
            {
                fill(file);
                file.Flush(flushToDisk: true);
            }

            Replace(path, beside);
        }
        finally
        {
            File.Delete(beside);
        }
    }

    /// <summary>
    /// Deletes what killed writes have left in and below a folder. Younger files may be another process's work in hand.
    /// </summary>
    public static void RemoveLeftovers(string folder, DateTime olderThanUtc)
    {
        var search = new EnumerationOptions
        {
            RecurseSubdirectories = true,
            AttributesToSkip = FileAttributes.ReparsePoint,
        };
        try
        {
            foreach (var file in new DirectoryInfo(folder).EnumerateFiles("*.tmp", search))
            {
                var mark = Path.GetExtension(Path.GetFileNameWithoutExtension(file.Name)).TrimStart('.');
                if (Guid.TryParseExact(mark, "N", out _) && file.LastWriteTimeUtc < olderThanUtc)
                    file.Delete();
            }
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // They only take room, and the next start tries again.
        }
    }

    /// <summary>
    /// On Windows whoever is just reading the old file, and be it a virus scanner, keeps it from being replaced.
    /// </summary>
    private static void Replace(string path, string beside)
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                File.Move(beside, path, overwrite: true);
                return;
            }
            catch (Exception failure)
                when (OperatingSystem.IsWindows()
                    && tries < MostTries
                    && failure is IOException or UnauthorizedAccessException
                )
            {
                Thread.Sleep(BetweenTries);
            }
        }
    }

    /// <summary>Whether a path lies strictly inside a folder once its ".." steps are taken.</summary>
    public static bool IsInside(string path, string folder)
    {
        var root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar;
        return !path.Contains('\0')
            && Path.TrimEndingDirectorySeparator(Path.GetFullPath(path)).StartsWith(root, StringComparison.Ordinal);
    }
}
