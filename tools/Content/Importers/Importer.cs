namespace Orvane.Content;

/// <summary>
/// Converts one kind of source file into assets. The build finds all subclasses, so new importers need no registration.
/// </summary>
public abstract class Importer
{
    /// <summary>
    /// Extension of the created assets, such as "sound". <see cref="AssetKind.All"/> contains all possible extensions.
    /// </summary>
    public abstract string Extension { get; }

    /// <summary>
    /// The build converts all files again if the code in tools/Content/Importers has changed. Increase this number if a
    /// change to other code affects the created assets.
    /// </summary>
    public virtual int Version => 1;

    /// <param name="name">Path relative to the content folder, such as "art/ui/window.svg".</param>
    public abstract bool CanImport(string name);

    /// <summary>
    /// Returns the bytes of the asset. Throws an exception if the file contains a mistake. Must be thread-safe.
    /// </summary>
    public virtual byte[] Convert(SourceFile source) => File.ReadAllBytes(source.FullPath);

    public virtual string AssetPathOf(string name) => name[..name.LastIndexOf('.')];
}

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
        // The file "templates/Prefabs/X.xml" becomes the asset "Prefabs/X".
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
