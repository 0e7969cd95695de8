namespace Orvane.Engine;

/// <summary>The beginning of an answer that has not come whole. A disk that refuses it costs only the time to fetch it again.</summary>
internal sealed class PartFile(string path) : IDisposable
{
    private const int MostAttempts = 50;

    private FileStream? file;
    private bool isRefused;

    public long Length => file?.Length ?? 0;

    /// <summary>Takes up what an earlier transfer has left.</summary>
    public async Task TakeUp(CancellationToken abort)
    {
        for (int attempt = 1; File.Exists(path) && !Open(FileMode.Open); attempt++)
        {
            // One that was given up a moment ago may still have it open.
            isRefused = attempt == MostAttempts;
            if (isRefused)
                return;
            await Task.Delay(10, abort);
        }
    }

    public byte[] Read()
    {
        var bytes = new byte[Length];
        file?.Position = 0;
        file?.ReadExactly(bytes);
        return bytes;
    }

    public void Add(ReadOnlySpan<byte> bytes)
    {
        try
        {
            isRefused |= file == null && !Open(FileMode.Create);
            if (!isRefused)
                file!.Write(bytes);
        }
        catch (IOException)
        {
            isRefused = true;
        }
    }

    public void Clear()
    {
        Dispose();
        if (!isRefused && File.Exists(path))
            File.Delete(path);
    }

    public void Dispose()
    {
        file?.Dispose();
        file = null;
    }

    private bool Open(FileMode mode)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            file = new FileStream(path, mode, FileAccess.ReadWrite, FileShare.None, bufferSize: 0);
            return true;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}
