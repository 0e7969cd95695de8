/*
 * Packs the planned assets into sealed zip bundles and publishes those meant for players, along
 * with a directory of their contents. Run divides the bundles by arrival: those for developers go
 * beside the output folder, and built-in ones are published but left out of the directory. Bundles
 * are published in parallel, and the directory follows once they are done. BannerStep also uses
 * Zip for its pictures.
 */
using System.IO.Compression;
using Orvane.Dev;

namespace Orvane.Content;

internal sealed class BundleStep : ContentStep
{
    /// <summary>Tells the game which assets each bundle contains.</summary>
    private const string DirectoryFile = "AssetBundleConfig.quib";

    public override ContentPhase Phase => ContentPhase.Write;

    public override void Run(ContentBuild build)
    {
        // Write the bundle for developers outside of the output folder, so that players don't download it.
        foreach (var bundle in build.Plan.Bundles.Where(bundle => bundle.Arrival == Arrival.Never))
            AtomicFile.Write(DevContent.FileBeside(build.OutputFolder), Zip(bundle.Assets), isForAll: true);

        var playerBundles = build.Plan.Bundles.FindAll(bundle => bundle.Arrival != Arrival.Never);
        Parallel.ForEach(playerBundles, bundle => PublishBundle(build, bundle));
        PublishDirectory(build, playerBundles.FindAll(bundle => bundle.Arrival != Arrival.BuiltIn));
    }

    public static byte[] Zip(IEnumerable<PackedAsset> assets)
    {
        var bytes = new MemoryStream();
        // The archive must be disposed before the bytes are read, because disposing writes the
        // zip's central directory and the comment. ToArray still works after that has closed the
        // stream.
        using (var archive = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            // Reserve space for a checksum, with which the game can check that the bundle is complete.
            archive.Comment = Bundle.SealSpace;
            foreach (var asset in assets)
            {
                var entry = archive.CreateEntry(asset.EntryName, CompressionLevel.Fastest);
                // With a fixed time, the same assets always result in the same file.
                entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
                // A new archive allows only one open entry at a time, so this stream must close
                // before the next asset starts.
                using var stream = entry.Open();
                stream.Write(asset.Read());
            }
        }

        byte[] bundle = bytes.ToArray();
        // Sealing comes last and changes this array in place, since the checksum needs the
        // finished archive.
        Bundle.Seal(bundle);
        return bundle;
    }

    private static void PublishBundle(ContentBuild build, PlannedBundle bundle)
    {
        string path = bundle.Arrival == Arrival.BuiltIn ? bundle.Name : $"Assets/{bundle.Name}";
        // The fingerprint is built from names and asset fingerprints, so no zipping is needed to
        // get it. Renaming an asset or changing the reserved space changes it too.
        string fingerprint = ContentBuild.FingerprintOf([
            Bundle.SealSpace,
            .. bundle.Assets.Select(asset => asset.EntryName + asset.Fingerprint),
        ]);
        build.Publish(path, fingerprint, () => Zip(bundle.Assets));
    }

    private static void PublishDirectory(ContentBuild build, List<PlannedBundle> bundles)
    {
        var directory = JsonNode.Object();
        foreach (var bundle in bundles)
        {
            // FindSceneName returns null for other assets, and OfType drops those. "scenes/town"
            // is listed as the scene "town", but "scenes/town/map" has three parts and counts as
            // an ordinary asset.
            var scenes = bundle.Assets.Select(BundlePlan.FindSceneName).OfType<string>();
            var otherAssets = bundle.Assets.Where(asset => BundlePlan.FindSceneName(asset) == null);
            var entry = JsonNode.Object();
            directory[bundle.Name] = entry;
            entry["Scenes"] = ToJson(scenes);
            entry["Assets"] = ToJson(otherAssets.Select(asset => asset.Path.ToLowerInvariant()));
        }

        string fingerprint = ContentBuild.FingerprintOf([directory.ToString()]);
        build.Publish(DirectoryFile, fingerprint, () => DataFile.Encode(directory, DirectoryFile));
    }

    /// <summary>
    /// Distinct runs after the paths have been lowered, so "UI/Icon" and "ui/icon" become one
    /// entry.
    /// </summary>
    private static JsonNode ToJson(IEnumerable<string> texts) =>
        JsonNode.Array(texts.Distinct().Select(text => JsonNode.Scalar(FieldText.Encode(text))));
}
