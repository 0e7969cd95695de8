namespace Orvane.Engine;

/// <summary>
/// The beginning of an answer that has not come whole. A transfer that was given up a moment ago may still write into
/// it, but only what the next one writes there too. A disk that refuses it costs no more than the time to fetch it
/// again.
/// </summary>
internal sealed class PartFile(string path) : IDisposable
{
    private FileStream? file;
    private bool isRefused;

    /// <summary>What an earlier transfer has left.</summary>
    public byte[] TakeUp()
    {
        byte[] known = [];
        return File.Exists(path) && Try(() => Open().ReadExactly(known = new byte[Open().Length])) ? known : [];
    }

    public void Add(byte[] bytes, int count) => isRefused = isRefused || !Try(() => Open().Write(bytes, 0, count));

    public void Clear()
    {
        Dispose();
        if (File.Exists(path))
            Try(() => File.Delete(path));
    }

    public void Dispose()
    {
        file?.Dispose();
        file = null;
    }

    private static bool Try(Action work)
    {
        try
        {
            work();
            return true;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private FileStream Open()
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        return file ??= new FileStream(
            path,
            FileMode.OpenOrCreate,
            FileAccess.ReadWrite,
            FileShare.ReadWrite | FileShare.Delete,
            bufferSize: 0
        );
    }
}
