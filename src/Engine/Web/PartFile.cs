namespace Orvane.Engine;

/// <summary>
/// Keeps the part of a download that has already arrived, so that the next attempt can continue there. If the file
/// cannot be read or written, the next attempt only has to begin again.
/// </summary>
/// <remarks>
/// A cancelled download may still write for a moment while the next one has begun. That does no harm, because both
/// write the same bytes to the same places.
/// </remarks>
internal sealed class PartFile(string path) : IDisposable
{
    private FileStream? file;
    private bool hasWriteFailed;

    /// <summary>
    /// Returns what earlier attempts have downloaded, or an empty array. Later calls of <see cref="Add"/> write behind
    /// it.
    /// </summary>
    public byte[] ReadExisting()
    {
        if (!File.Exists(path))
            return [];

        byte[] existing = [];
        bool isRead = Try(() =>
        {
            var stream = OpenFile();
            existing = new byte[stream.Length];
            stream.ReadExactly(existing);
        });
        return isRead ? existing : [];
    }

    /// <summary>
    /// Adds bytes that have arrived. After a failed write, all later ones are ignored, so there is no gap.
    /// </summary>
    public void Add(byte[] bytes, int count)
    {
        if (!hasWriteFailed)
            hasWriteFailed = !Try(() => OpenFile().Write(bytes, 0, count));
    }

    /// <summary>Deletes the file, because the download is complete or must begin again.</summary>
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

    /// <summary>Returns false if the disk is full or does not allow the access.</summary>
    private static bool Try(Action fileAccess)
    {
        try
        {
            fileAccess();
            return true;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private FileStream OpenFile()
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        file ??= new FileStream(
            path,
            FileMode.OpenOrCreate,
            FileAccess.ReadWrite,
            FileShare.ReadWrite | FileShare.Delete,
            bufferSize: 0
        );
        return file;
    }
}
