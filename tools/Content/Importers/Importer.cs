namespace Orvane.Content;

/// <summary>
/// Converts one kind of source file into assets. The build finds all classes that derive from this one, so a new
/// importer need not be listed anywhere.
/// </summary>
public abstract class Importer
{
    /// <summary>The extension that stands for the kind of the assets; see <see cref="AssetKind.All"/>.</summary>
    public abstract string Extension { get; }

    /// <summary>
    /// Imported assets are kept until the source file, the code in this folder or this number changes. Increase it when
    /// code elsewhere changes the result.
    /// </summary>
    public virtual int Version => 1;

    /// <summary>Returns true if this importer is for the file.</summary>
    /// <param name="name">Path below the content folder, such as "art/ui/window.svg".</param>
    public abstract bool CanImport(string name);

    /// <summary>
    /// Returns the bytes of the asset. Several threads call this at the same time. If it throws an exception, the
    /// message is reported as a mistake in the file.
    /// </summary>
    public virtual byte[] Convert(SourceFile source) => File.ReadAllBytes(source.FullPath);

    /// <summary>Returns the path by which the game loads the asset.</summary>
    public virtual string AssetPathOf(string name) => name[..name.LastIndexOf('.')];
}

/// <summary>Imports scenes and templates.</summary>
internal sealed class LayoutImporter : Importer
{
    private const string TemplateFolder = "templates/";

    public override string Extension => AssetKind.Layout.Extension;

    public override bool CanImport(string name)
    {
        bool isInFolder =
            name.StartsWith(TemplateFolder, StringComparison.Ordinal)
            || name.StartsWith(Scenes.Folder, StringComparison.Ordinal);
        return isInFolder && name.EndsWith(".xml", StringComparison.Ordinal);
    }

    public override string AssetPathOf(string name)
    {
        // The game loads templates without the name of their folder.
        bool isTemplate = name.StartsWith(TemplateFolder, StringComparison.Ordinal);
        return base.AssetPathOf(isTemplate ? name[TemplateFolder.Length..] : name);
    }
}

internal sealed class SoundImporter : Importer
{
    public override string Extension => "sound";

    public override bool CanImport(string name) => Path.GetExtension(name) is ".wav" or ".ogg";

    public override byte[] Convert(SourceFile source)
    {
        byte[] bytes = base.Convert(source);
        bool isWave = bytes.AsSpan().StartsWith("RIFF"u8);
        bool isOgg = bytes.AsSpan().StartsWith("OggS"u8);
        return isWave || isOgg ? bytes : throw new InvalidDataException("This is neither WAV nor OGG");
    }
}
