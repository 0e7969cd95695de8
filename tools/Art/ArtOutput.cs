using System.Security.Cryptography;
using System.Text;

namespace Orvane.Art;

/// <summary>
/// Writes the files of one group into content/generated. A list file, such as ".Icons", stores the names of these files
/// and a hash of the source code. The next build reads the list to decide whether the files are up to date.
/// </summary>
public sealed class ArtOutput
{
    private readonly string outputFolder;
    private readonly string listFile;
    private readonly string codeHash;

    /// <summary>Hash of the code that generated the existing files. Empty if no files exist yet.</summary>
    private readonly string previousCodeHash;

    private readonly string[] previousFiles;

    /// <summary>Names of the files that this run has written, with their sizes in bytes.</summary>
    private readonly SortedDictionary<string, long> writtenFiles = new(StringComparer.Ordinal);

    public ArtOutput(string repository, ArtGroup group)
    {
        Repository = repository;
        outputFolder = Path.Combine(repository, "content", "generated");
        listFile = Path.Combine(outputFolder, $".{group.Name}");
        string[] previousList = File.Exists(listFile) ? File.ReadAllLines(listFile) : [];
        previousCodeHash = previousList.FirstOrDefault("");
        previousFiles = [.. previousList.Skip(1)];
        codeHash = HashCodeOf(repository, group);
    }

    /// <summary>Path of the repository's root folder.</summary>
    public string Repository { get; }

    /// <summary>True if the code has not changed since the last run, and all files of that run still exist.</summary>
    public bool IsUpToDate =>
        previousCodeHash == codeHash && previousFiles.All(name => File.Exists(Path.Combine(outputFolder, name)));

    /// <summary>
    /// Writes a file of the group. Any thread may call this. If the existing file has the same content, its time stamp
    /// stays the same, so the content build does not process the file again.
    /// </summary>
    /// <param name="name">Path below content/generated, such as "models/units/wolf.glb".</param>
    public void Write(string name, byte[] bytes)
    {
        lock (writtenFiles)
            writtenFiles.Add(name, bytes.Length);

        string file = Path.Combine(outputFolder, name);
        bool isUnchanged = File.Exists(file) && File.ReadAllBytes(file).AsSpan().SequenceEqual(bytes);
        if (isUnchanged)
            return;

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, bytes);
    }

    /// <summary>Writes a text file in UTF-8. The line breaks are the same on every operating system.</summary>
    public void Write(string name, string text) => Write(name, Encoding.UTF8.GetBytes(text.ReplaceLineEndings("\n")));

    /// <summary>
    /// Deletes the files that the previous run has written but this run has not, and saves the list file for the next
    /// build. Returns a summary, such as "12 files, 3.4 MB".
    /// </summary>
    public string Finish()
    {
        var obsoleteFiles = previousFiles.Except(writtenFiles.Keys).Select(name => Path.Combine(outputFolder, name));
        foreach (string file in obsoleteFiles.Where(File.Exists))
            File.Delete(file);

        Directory.CreateDirectory(outputFolder);
        File.WriteAllLines(listFile, [codeHash, .. writtenFiles.Keys]);
        return $"{writtenFiles.Count} files, {writtenFiles.Values.Sum() / 1e6:F1} MB";
    }

    /// <summary>Returns a hash of all source files from which the group is generated.</summary>
    private static string HashCodeOf(string repository, ArtGroup group)
    {
        string[] inputs = [$"tools/Art/{group.Name}", "tools/Art/Shared", .. group.Inputs];
        var code = new StringBuilder();
        foreach (string path in inputs.Select(input => Path.Combine(repository, input)))
        {
            // A missing folder is an error here: otherwise, nobody would notice that an input was renamed.
            var files = File.Exists(path) ? [path] : Directory.GetFiles(path, "*.cs", SearchOption.AllDirectories);
            foreach (string file in files.Order(StringComparer.Ordinal))
                code.Append(File.ReadAllText(file));
        }

        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(code.ToString())));
    }
}
