namespace Orvane.Content;

/// <summary>
/// Copies web pages, such as the help, from the source folder to the output folder of the build. Players open these
/// pages in their browser.
/// </summary>
internal sealed class PageStep : ContentStep
{
    private const string SourceFolder = "pages/";

    public override ContentPhase Phase => ContentPhase.Write;

    public static string? FindMistakeInAddresses(IEnumerable<string> texts, ContentBuild build)
    {
        foreach (string text in texts)
        {
            if (!text.StartsWith(PageAddress.OwnFolder, StringComparison.Ordinal))
                continue;
            string address = text.Split('?')[0];
            string file = SourceFolder + address[PageAddress.OwnFolder.Length..];
            if (!build.Sources.Any(source => source.Name == file))
                return $"There is no {file}";
        }

        return null;
    }

    public override void Run(ContentBuild build)
    {
        foreach (var source in build.Sources)
        {
            if (!source.Name.StartsWith(SourceFolder, StringComparison.Ordinal))
                continue;
            string target = Path.Combine(build.OutputFolder, PageAddress.OwnFolder, source.Name[SourceFolder.Length..]);
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(source.FullPath, target, overwrite: true);
        }
    }
}
