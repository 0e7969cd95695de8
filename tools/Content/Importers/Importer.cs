namespace Orvane.Content;

/// <summary>
/// Turns one kind of source file into a bundle entry. Every class of this kind in the tool is found by itself.
/// </summary>
public abstract class Importer
{
    /// <summary>The ending of the entries, as in <see cref="AssetKind.All"/>.</summary>
    public abstract string Ending { get; }

    /// <summary>
    /// Results are kept until the source, a file of this folder or this number changes: raise it when code elsewhere
    /// changes them.
    /// </summary>
    public virtual int Version => 1;

    /// <summary>By the file's name below the content folder, such as "art/ui/window.svg".</summary>
    public abstract bool Takes(string name);

    /// <summary>Runs on many threads at once. What it throws becomes a finding on the file.</summary>
    public virtual byte[] Convert(SourceFile source) => File.ReadAllBytes(source.FullPath);

    /// <summary>The path by which the game asks for it.</summary>
    public virtual string PathOf(string name) => name[..name.LastIndexOf('.')];
}

internal sealed class LayoutImporter : Importer
{
    private const string Templates = "templates/";

    public override string Ending => AssetKind.Layout.Extension;

    public override bool Takes(string name) =>
        name.EndsWith(".xml", StringComparison.Ordinal)
        && (
            name.StartsWith(Templates, StringComparison.Ordinal)
            || name.StartsWith(Scenes.Folder, StringComparison.Ordinal)
        );

    public override string PathOf(string name) =>
        base.PathOf(name.StartsWith(Templates, StringComparison.Ordinal) ? name[Templates.Length..] : name);
}

internal sealed class SoundImporter : Importer
{
    public override string Ending => "sound";

    public override bool Takes(string name) => Path.GetExtension(name) is ".wav" or ".ogg";

    public override byte[] Convert(SourceFile source)
    {
        byte[] bytes = base.Convert(source);
        return bytes.AsSpan().StartsWith("RIFF"u8) || bytes.AsSpan().StartsWith("OggS"u8)
            ? bytes
            : throw new InvalidDataException("This is neither WAV nor OGG");
    }
}
