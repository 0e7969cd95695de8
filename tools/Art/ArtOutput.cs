using System.Security.Cryptography;
using System.Text;
using Orvane.Tools;

namespace Orvane.Art;

public sealed class ArtOutput
{
    private readonly string outputFolder;
    private readonly string listFile;
    private readonly string codeHash;

    private readonly string previousCodeHash;

    private readonly string[] previousFiles;

    private readonly SortedDictionary<string, long> writtenFileSizes = new(StringComparer.Ordinal);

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

    public string Repository { get; }

    public bool IsUpToDate =>
        previousCodeHash == codeHash && previousFiles.All(name => File.Exists(Path.Combine(outputFolder, name)));

    /// <summary>
    /// Writes a file, unless the existing file has the same content. Several threads can call this method at the same
    /// time.
    /// </summary>
    /// <param name="name">Path below content/generated, such as "models/units/wolf.glb".</param>
    public void Write(string name, byte[] bytes)
    {
        lock (writtenFileSizes)
            writtenFileSizes.Add(name, bytes.Length);

        string file = Path.Combine(outputFolder, name);
        bool isUnchanged = File.Exists(file) && File.ReadAllBytes(file).AsSpan().SequenceEqual(bytes);
        if (isUnchanged)
            return;

        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, bytes);
    }

    public void Write(string name, string text) => Write(name, Encoding.UTF8.GetBytes(text.ReplaceLineEndings("\n")));

    public string Finish()
    {
        var obsoleteFiles = previousFiles
            .Except(writtenFileSizes.Keys)
            .Select(name => Path.Combine(outputFolder, name));
        foreach (string file in obsoleteFiles.Where(File.Exists))
            File.Delete(file);

        Directory.CreateDirectory(outputFolder);
        File.WriteAllLines(listFile, [codeHash, .. writtenFileSizes.Keys]);
        return $"{writtenFileSizes.Count} files, {writtenFileSizes.Values.Sum() / 1e6:F1} MB";
    }

    private static string HashCodeOf(string repository, ArtGroup group)
    {
        string[] inputs = [$"tools/Art/{group.Name}", "tools/Art/Shared", .. group.Inputs];
        var code = new StringBuilder();
        foreach (string path in inputs.Select(input => Path.Combine(repository, input)))
        {
            var files = File.Exists(path) ? [path] : Directory.GetFiles(path, "*.cs", SearchOption.AllDirectories);
            foreach (string file in files.Order(StringComparer.Ordinal))
                code.Append(SourceCode.Read(file));
        }

        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(code.ToString())));
    }
}
