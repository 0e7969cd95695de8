namespace Orvane.Wire;

/// <summary>
/// Writes files in such a way that after a crash they have either the old or the new content, never a part of it.
/// </summary>
public static class AtomicFile
{
    private const int MaxTries = 50;

    private static readonly TimeSpan PauseBetweenTries = TimeSpan.FromMilliseconds(20);

    /// <summary>Writes a file. Creates its folder if necessary.</summary>
    /// <param name="isForAll">True if all users of the computer may read the file, otherwise only the owner
    /// may.</param>
    public static void Write(string path, byte[] content, bool isForAll = false) =>
        Write(path, file => file.Write(content), isForAll);

    /// <summary>
    /// Writes a file. <paramref name="fill"/> writes into a temporary file in the same folder, which then replaces the
    /// file.
    /// </summary>
    public static void Write(string path, Action<Stream> fill, bool isForAll = false)
    {
        path = Path.GetFullPath(path);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        var temporaryPath = $"{path}.{Guid.NewGuid():N}.tmp";
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!isForAll && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;

        try
        {
            using (var file = new FileStream(temporaryPath, options))
            {
                fill(file);
                file.Flush(flushToDisk: true);
            }

            Replace(path, temporaryPath);
        }
        finally
        {
            File.Delete(temporaryPath);
        }
    }

    /// <summary>
    /// Deletes temporary files that remain in a folder and its subfolders because the program was killed while writing.
    /// Keeps newer files, because another process may be writing them now.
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
                // Temporary files are called "NAME.GUID.tmp". Other programs may have files with the same extension.
                var guid = Path.GetExtension(Path.GetFileNameWithoutExtension(file.Name)).TrimStart('.');
                var isOurs = Guid.TryParseExact(guid, "N", out _);
                if (isOurs && file.LastWriteTimeUtc < olderThanUtc)
                    file.Delete();
            }
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // The files only waste space. The next start of the program tries again.
        }
    }

    /// <summary>
    /// Returns whether a path is inside a folder, also after ".." has been resolved. The folder itself is not inside.
    /// </summary>
    public static bool IsInside(string path, string folder)
    {
        if (path.Contains('\0'))
            return false;

        var folderPrefix = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar;
        return Path.TrimEndingDirectorySeparator(Path.GetFullPath(path))
            .StartsWith(folderPrefix, StringComparison.Ordinal);
    }

    /// <summary>
    /// Replaces a file with the temporary one. On Windows this fails while another program, such as a virus scanner,
    /// reads the old file, so it is tried again for a second.
    /// </summary>
    private static void Replace(string path, string temporaryPath)
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                File.Move(temporaryPath, path, overwrite: true);
                return;
            }
            catch (Exception failure) when (CanTryAgain(failure, tries))
            {
                Thread.Sleep(PauseBetweenTries);
            }
        }
    }

    private static bool CanTryAgain(Exception failure, int tries) =>
        OperatingSystem.IsWindows() && tries < MaxTries && failure is IOException or UnauthorizedAccessException;
}
