using System.IO.Compression;
using System.Text;

namespace Orvane.Testing;

public static class BundleFile
{
    /// <summary>Returns the bytes of a bundle with these entries. Entry names have the form "path.extension".</summary>
    public static byte[] Of(params IEnumerable<(string Name, string Text)> entries)
    {
        var bytes = new MemoryStream();
        using (var archive = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            foreach (var (name, text) in entries)
            {
                using var stream = archive.CreateEntry(name).Open();
                stream.Write(Encoding.UTF8.GetBytes(text));
            }
        }

        return bytes.ToArray();
    }
}
