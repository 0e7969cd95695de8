using System.IO.Compression;
using Orvane.Dev;

namespace Orvane.Content;

/// <summary>Writes the bundles and the directory that tells the game which of them holds what.</summary>
internal sealed class BundleStep : ContentStep
{
    private const string DirectoryFile = "AssetBundleConfig.quib";

    public override ContentPhase Phase => ContentPhase.Write;

    public override void Run(ContentBuild build)
    {
        foreach (var bundle in build.Plan.Bundles.Where(bundle => bundle.Arrival == Arrival.Never))
            AtomicFile.Write(DevContent.FileBeside(build.OutputFolder), Zip(bundle.Assets), isForAll: true);

        var delivered = build.Plan.Bundles.FindAll(bundle => bundle.Arrival != Arrival.Never);
        Parallel.ForEach(delivered, bundle =>
            build.Publish(
                bundle.Arrival == Arrival.BuiltIn ? bundle.Name : $"Assets/{bundle.Name}",
                ContentBuild.FingerprintOf([
                    Bundle.SealSpace,
                    .. bundle.Assets.Select(asset => asset.EntryName + asset.Fingerprint),
                ]),
                () => Zip(bundle.Assets)
            )
        );

        var directory = JsonNode.Object();
        foreach (var bundle in delivered.Where(bundle => bundle.Arrival != Arrival.BuiltIn))
        {
            var entry = directory[bundle.Name] = JsonNode.Object();
            entry["Scenes"] = Texts(bundle.Assets.Select(BundlePlan.SceneOf).OfType<string>());
            entry["Assets"] = Texts(
                bundle
                    .Assets.Where(asset => BundlePlan.SceneOf(asset) == null)
                    .Select(asset => asset.Path.ToLowerInvariant())
            );
        }

        build.Publish(DirectoryFile, ContentBuild.FingerprintOf([directory.ToString()]), () =>
            DataFile.Encode(directory, DirectoryFile)
        );
    }

    private static JsonNode Texts(IEnumerable<string> texts) =>
        JsonNode.Array(texts.Distinct().Select(text => JsonNode.Scalar(FieldText.Encode(text))));

    public static byte[] Zip(IEnumerable<PackedAsset> assets)
    {
        var bytes = new MemoryStream();
        using (var archive = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            archive.Comment = Bundle.SealSpace;
            foreach (var asset in assets)
            {
                var entry = archive.CreateEntry(asset.EntryName, CompressionLevel.Fastest);

                // The same assets give the same bytes, whenever they are packed.
                entry.LastWriteTime = new DateTimeOffset(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);
                using var stream = entry.Open();
                stream.Write(asset.Read());
            }
        }

        byte[] packed = bytes.ToArray();
        Bundle.Seal(packed);
        return packed;
    }
}
