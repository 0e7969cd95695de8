namespace Orvane.Content;

/// <summary>Runs the importers over all sources, and keeps their results between runs.</summary>
internal sealed class ImportStep : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Import;

    public override void Run(ContentBuild build)
    {
        string cache = Directory.CreateDirectory(Path.Combine(build.CacheFolder, "imported")).FullName;
        var importers = AllOfKind<Importer>();
        var used = new System.Collections.Concurrent.ConcurrentBag<string>();
        string code = FingerprintOfImporters(build);
        var imported = build
            .Sources.AsParallel()
            .AsOrdered()
            .Select(source =>
                importers.Find(importer => importer.Takes(source.Name)) is { } importer
                    ? Import(source, importer)
                    : null
            )
            .OfType<PackedAsset>()
            .ToList();
        build.Assets.AddRange(imported);

        foreach (string stale in Directory.GetFiles(cache).Except(used))
            File.Delete(stale);
        RefuseSharedNames(imported, build.Findings);

        PackedAsset? Import(SourceFile source, Importer importer)
        {
            string input = ContentBuild.FingerprintOf(File.ReadAllBytes(source.FullPath));
            string kept = Path.Combine(
                cache,
                ContentBuild.FingerprintOf([source.Name, input, code, $"{importer.Version}"])
            );
            used.Add(kept);
            try
            {
                if (!File.Exists(kept))
                {
                    File.WriteAllBytes(kept + ".new", importer.Convert(source));
                    File.Move(kept + ".new", kept, overwrite: true);
                }
            }
            catch (Exception failure)
            {
                build.Findings.Error(
                    source.FullPath,
                    (failure as System.Xml.XmlException)?.LineNumber ?? 1,
                    failure.Message
                );
                return null;
            }

            string fingerprint = ContentBuild.FingerprintOf(File.ReadAllBytes(kept));
            return new PackedAsset(importer.PathOf(source.Name), importer.Ending, source.FullPath, fingerprint, () =>
                File.ReadAllBytes(kept)
            );
        }
    }

    private static string FingerprintOfImporters(ContentBuild build) =>
        build.CodeFolder == null
            ? ""
            : ContentBuild.FingerprintOf(
                Directory
                    .GetFiles(
                        Path.Combine(build.CodeFolder, "tools/Content/Importers"),
                        "*",
                        SearchOption.AllDirectories
                    )
                    .Order(StringComparer.Ordinal)
                    .Select(File.ReadAllText)
            );

    // Assets other than layouts are asked for by the last part of their path.
    private static void RefuseSharedNames(List<PackedAsset> assets, Findings findings)
    {
        foreach (
            var alike in assets
                .Where(asset => asset.Ending != AssetKind.Layout.Extension)
                .GroupBy(asset => Path.GetFileName(asset.EntryName))
        )
        {
            foreach (var second in alike.Skip(1))
                findings.Error(second.SourcePath, 1, $"\"{alike.First().Path}\" has the same name: rename one of them");
        }
    }
}
