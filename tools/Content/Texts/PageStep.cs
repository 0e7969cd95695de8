namespace Orvane.Content;

/// <summary>
/// Copies pages/ to the shipped content. A browser opens these files where they lie, so they travel in no bundle.
/// </summary>
internal sealed class PageStep : ContentStep
{
    private const string SourceFolder = "pages/";

    public override ContentPhase Phase => ContentPhase.Write;

    /// <summary>Why one of the texts, being the address of a page of ours, would lead nowhere.</summary>
    public static string? FaultOf(IEnumerable<string> texts, ContentBuild build) =>
        texts
            .Where(text => text.StartsWith(PageAddress.OwnFolder, StringComparison.Ordinal))
            .Select(address => SourceFolder + address.Split('?')[0][PageAddress.OwnFolder.Length..])
            .Where(name => !build.Sources.Any(source => source.Name == name))
            .Select(name => $"There is no {name}")
            .FirstOrDefault();

    public override void Run(ContentBuild build)
    {
        foreach (
            var source in build.Sources.Where(source => source.Name.StartsWith(SourceFolder, StringComparison.Ordinal))
        )
        {
            string target = Path.Combine(build.OutputFolder, PageAddress.OwnFolder, source.Name[SourceFolder.Length..]);
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(source.FullPath, target, overwrite: true);
        }
    }
}
