namespace Orvane.Engine;

/// <summary>
/// A file that only one process can have open at a time. The system releases it when the process ends, also after a
/// crash.
/// </summary>
public static class LockFile
{
    /// <summary>
    /// Error code of .NET if another process has locked the file. Each operating system has its own code.
    /// </summary>
    private static readonly int LockedByOther =
        OperatingSystem.IsWindows() ? unchecked((int)0x80070020)
        : OperatingSystem.IsMacOS() ? 35
        : 11;

    /// <summary>
    /// Opens and locks the file until the result is disposed. Returns null if another process has locked it.
    /// </summary>
    /// <exception cref="IOException">The file is not writable.</exception>
    public static FileStream? TryHold(string path)
    {
        try
        {
            return new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException failure) when (failure.HResult == LockedByOther)
        {
            return null;
        }
    }
}
