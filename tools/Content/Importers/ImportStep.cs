/*
 * Converts each source with the first importer that accepts its name, and adds the results to
 * build.Assets for the later phases. Converted bytes are kept in a cache folder, under a name
 * hashed from the source and the importer, so a file that exists there needs no new conversion.
 * When all sources are done, Run deletes the cache files that no source used and reports assets
 * with equal names.
 */
using System.Collections.Concurrent;
using System.Xml;
using Orvane.Tools;

namespace Orvane.Content;

/// <summary>Converts source files into assets. Only converts files that have changed since the last build.</summary>
internal sealed class ImportStep : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Import;

    public override void Run(ContentBuild build)
    {
        string cacheFolder = Directory.CreateDirectory(Path.Combine(build.CacheFolder, "imported")).FullName;
        var importers = InstantiateSubclassesOf<Importer>();
        var usedCacheFiles = new ConcurrentBag<string>();
        string codeFingerprint = FingerprintOfImporters(build);
        // AsOrdered keeps the assets in the order of the sources despite the parallel work. ToList
        // waits for all imports, so usedCacheFiles is complete before the cleanup below deletes
        // the rest.
        var assets = build.Sources.AsParallel().AsOrdered().Select(Import).OfType<PackedAsset>().ToList();
        build.Assets.AddRange(assets);
        foreach (string unusedFile in Directory.GetFiles(cacheFolder).Except(usedCacheFiles))
            File.Delete(unusedFile);
        ReportEqualNames(assets, build.Findings);

        PackedAsset? Import(SourceFile source)
        {
            if (importers.Find(importer => importer.CanImport(source.Name)) is not { } importer)
                return null;

            string sourceFingerprint = ContentBuild.FingerprintOf(File.ReadAllBytes(source.FullPath));
            // The source name is part of the hash, so two sources with equal bytes don't write to
            // the same cache file at once.
            string cacheName = ContentBuild.FingerprintOf([
                source.Name,
                sourceFingerprint,
                codeFingerprint,
                $"{importer.Version}",
            ]);
            string cacheFile = Path.Combine(cacheFolder, cacheName);
            usedCacheFiles.Add(cacheFile);
            if (!File.Exists(cacheFile) && !TryConvert(source, importer, cacheFile, build.Findings))
                return null;

            // The fingerprint comes from the converted bytes, so a source change that doesn't
            // affect the result leaves it the same. Read opens the cache file only when called, so
            // that file must stay in place for the later phases.
            return new PackedAsset(
                importer.AssetPathOf(source.Name),
                importer.Extension,
                source.FullPath,
                ContentBuild.FingerprintOf(File.ReadAllBytes(cacheFile)),
                Read: () => File.ReadAllBytes(cacheFile)
            );
        }
    }

    private static bool TryConvert(SourceFile source, Importer importer, string target, Findings findings)
    {
        try
        {
            // Rename the file only when it is complete. So an interrupted build leaves no broken asset in the cache.
            string unfinishedFile = target + ".new";
            File.WriteAllBytes(unfinishedFile, importer.Convert(source));
            File.Move(unfinishedFile, target, overwrite: true);
            return true;
        }
        catch (Exception failure)
        {
            int line = failure is XmlException mistake ? mistake.LineNumber : 1;
            findings.AddError(source.FullPath, line, failure.Message);
            return false;
        }
    }

    /// <summary>
    /// A change to any file in the importers' folder renames all cache files, and so converts
    /// everything again. The files are sorted because GetFiles promises no order.
    /// </summary>
    private static string FingerprintOfImporters(ContentBuild build)
    {
        if (build.RepositoryFolder == null)
            return "";
        string folder = Path.Combine(build.RepositoryFolder, "tools/Content/Importers");
        string[] files = Directory.GetFiles(folder, "*", SearchOption.AllDirectories);
        return ContentBuild.FingerprintOf(files.Order(StringComparer.Ordinal).Select(SourceCode.Read));
    }

    /// <summary>
    /// HasAsset finds assets by the last part of their path, so "art/a/window.drawing" and
    /// "art/b/window.drawing" would be ambiguous. Layouts are left out because they need the full
    /// path.
    /// </summary>
    private static void ReportEqualNames(List<PackedAsset> assets, Findings findings)
    {
        var groups = assets
            .Where(asset => asset.Extension != AssetKind.Layout.Extension)
            .GroupBy(asset => Path.GetFileName(asset.EntryName));
        foreach (var group in groups)
        {
            foreach (var asset in group.Skip(1))
            {
                findings.AddError(
                    asset.SourcePath,
                    1,
                    $"\"{group.First().Path}\" has the same name: rename one of them"
                );
            }
        }
    }
}
