using System.Security.Cryptography;
using System.Text;

namespace Orvane.Art;

/// <summary>
/// Takes a group's files into content/generated, and keeps a list of them with a fingerprint of the code that made
/// them.
/// </summary>
public sealed class ArtOutput
{
    private readonly string folder;
    private readonly string listFile;
    private readonly string fingerprint;
    private readonly string[] before;
    private readonly SortedDictionary<string, long> written = new(StringComparer.Ordinal);

    public ArtOutput(string repository, ArtGroup group)
    {
        Repository = repository;
        folder = Path.Combine(repository, "content", "generated");
        listFile = Path.Combine(folder, $".{group.Name}");
        before = File.Exists(listFile) ? File.ReadAllLines(listFile) : [""];
        var code = ((string[])[$"tools/Art/{group.Name}", "tools/Art/Shared", .. group.Inputs])
            .Select(name => Path.Combine(repository, name))
            .Where(Path.Exists)
            .SelectMany(own =>
                File.Exists(own)
                    ? [own]
                    : Directory
                        .GetFiles(own, "*.cs", SearchOption.AllDirectories)
                        .Order(StringComparer.Ordinal)
                        .ToArray()
            );
        fingerprint = Convert.ToHexStringLower(
            SHA256.HashData(Encoding.UTF8.GetBytes(string.Concat(code.Select(File.ReadAllText))))
        );
    }

    public string Repository { get; }

    public bool IsUpToDate =>
        before.FirstOrDefault() == fingerprint && before.Skip(1).All(name => File.Exists(Path.Combine(folder, name)));

    /// <summary>
    /// By its name below the content folder, such as "models/units/wolf.glb". Any thread may call this.
    /// </summary>
    public void Write(string name, byte[] bytes)
    {
        lock (written)
            written.Add(name, bytes.Length);

        // An untouched file costs the content tool nothing.
        string file = Path.Combine(folder, name);
        if (File.Exists(file) && File.ReadAllBytes(file).AsSpan().SequenceEqual(bytes))
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, bytes);
    }

    public void Write(string name, string text) => Write(name, Encoding.UTF8.GetBytes(text.ReplaceLineEndings("\n")));

    /// <summary>Deletes what the group no longer makes, and answers how much it has made.</summary>
    public string Finish()
    {
        foreach (
            string gone in before
                .Skip(1)
                .Except(written.Keys)
                .Select(name => Path.Combine(folder, name))
                .Where(File.Exists)
        )
        {
            File.Delete(gone);
        }
        Directory.CreateDirectory(folder);
        File.WriteAllLines(listFile, [fingerprint, .. written.Keys]);
        return $"{written.Count} files, {written.Values.Sum() / 1e6:F1} MB";
    }
}
