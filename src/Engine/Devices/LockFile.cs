namespace Orvane.Engine;

/// <summary>A file that one process at a time can hold, for as long as it lives.</summary>
public static class LockFile
{
    // Each system has a number of its own for it, and .NET hands that on.
    private static readonly int HeldByAnother =
        OperatingSystem.IsWindows() ? unchecked((int)0x80070020)
        : OperatingSystem.IsMacOS() ? 35
        : 11;

    /// <summary>Null when another has it. On a disk that can't be written nobody has, and none ever will.</summary>
    /// <exception cref="IOException">The file can't be written.</exception>
    public static FileStream? TryHold(string path)
    {
        try
        {
            return new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException failure) when (failure.HResult == HeldByAnother)
        {
            return null;
        }
    }
}
