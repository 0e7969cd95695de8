using System.IO.Compression;

namespace Orvane.Engine;

/// <summary>
/// A zip file with assets. Each file in it is named "path.extension" (see <see cref="AssetKind"/>). The zip file can be
/// replaced by a newer one while the bundle is open. Opening throws an exception if the file is missing or damaged.
/// </summary>
public sealed partial class Bundle : EngineObject
{
    // By path and, except for layouts, also by name. Entries of different kinds can have the same path.
    private readonly Dictionary<string, List<Entry>> entriesByKey = [];
    private readonly List<Entry> entries = [];

    private Bundle(string name) => Name = name;

    public string Name { get; }

    public IEnumerable<(string Path, AssetKind Kind)> Contents => entries.Select(entry => (entry.Path, entry.Kind));

    public static Bundle Open(string file) => Assets.Register(ReadFile(file));

    public static Job<Bundle> OpenAsync(string file) => Job.Run(() => ReadFile(file), Assets.Register);

    public static Bundle FromBytes(string name, byte[] bytes) =>
        Assets.Register(Read(name, new MemoryStream(bytes, writable: false)));

    /// <summary>Opens a bundle whose assets are not in a zip file, for tools and tests.</summary>
    public static Bundle FromEntries(string name, IEnumerable<(string Name, Func<byte[]> Read)> entries)
    {
        var bundle = new Bundle(name);
        foreach (var (entryName, read) in entries)
            bundle.Add(entryName, read);
        return Assets.Register(bundle);
    }

    public bool Has(string path, Type type) => Find(path, type) != null;

    /// <summary>
    /// Returns an asset, or null if the bundle does not have it. Every call returns the same object. Except for
    /// templates and scenes, the last part of the path is enough.
    /// </summary>
    public T? Load<T>(string path)
        where T : EngineObject => (T?)Load(path, typeof(T));

    /// <summary>
    /// Returns an asset, or null if the bundle does not have it. "path:name" is a part of an asset, such as a mesh of a
    /// model. An asset that cannot be read is logged as an error.
    /// </summary>
    public EngineObject? Load(string path, Type type)
    {
        int colon = path.IndexOf(':');
        if (colon > 0)
            return Load<Asset>(path[..colon])?.FindPart(path[(colon + 1)..], type);

        var entry = Find(path, type);
        if (entry == null)
            return null;
        try
        {
            return entry.Loaded.OrNull() ?? entry.Create(entry.Decode());
        }
        catch (Exception failure)
        {
            Log.Error($"The asset \"{entry.Path}\" of the bundle \"{Name}\" can't be read", failure);
            return null;
        }
    }

    /// <summary>
    /// Decodes an asset on another thread. The value of the job is null if the bundle does not have it.
    /// </summary>
    public Job<T?> LoadAsync<T>(string path)
        where T : EngineObject
    {
        var entry = Find(path, typeof(T));
        bool mustDecode = entry != null && !entry.Loaded.Exists();
        return Job.Run(
            () => mustDecode ? entry!.Decode() : null,
            decoded =>
            {
                if (decoded == null)
                    return Load<T>(path);

                // Other code may have loaded the same asset meanwhile.
                return (T)(entry!.Loaded.OrNull() ?? entry.Create(decoded));
            }
        );
    }

    /// <summary>Closes the bundle.</summary>
    /// <param name="destroyLoaded">
    /// True to destroy all assets that were loaded from it, so that their memory becomes free. Objects that were cloned
    /// from its templates stay.
    /// </param>
    public void Unload(bool destroyLoaded)
    {
        if (Lifecycle == Lifecycle.Destroyed)
            return;
        Lifecycle = Lifecycle.Destroyed;
        Assets.Unregister(this);
        if (!destroyLoaded)
            return;

        foreach (var entry in entries)
        {
            var loaded = entry.Loaded.OrNull();
            if (loaded is Asset asset)
                asset.Destroy();
            else if (loaded is SceneObject template)
                template.DestroyNow();
        }
    }

    /// <summary>
    /// Releases assets that nobody has loaded for some time, so that their memory becomes free. An asset that some
    /// object still uses stays in memory, and later calls of <see cref="Load{T}"/> return the same one.
    /// </summary>
    /// <param name="roundsKept">An asset that is not loaded stays for this many calls of this method. The next call
    /// releases it.</param>
    public void Age(int roundsKept) => entries.ForEach(entry => entry.Age(roundsKept));

    public override string ToString() => $"bundle \"{Name}\"";

    internal byte[]? ReadLayout(string path) => Find(path, typeof(SceneObject))?.Read();

    private static Bundle ReadFile(string file)
    {
        // The file can be replaced while the bundle is open. Windows does not allow this for an open file, so it is
        // read into memory there. Other systems keep the old file until it is closed.
        Stream bytes = OperatingSystem.IsWindows()
            ? new MemoryStream(File.ReadAllBytes(file), writable: false)
            : File.OpenRead(file);
        return Read(Path.GetFileName(file), bytes);
    }

    private static Bundle Read(string name, Stream bytes)
    {
        CheckSeal(name, bytes);
        var bundle = new Bundle(name);
        var archive = new ZipArchive(bytes);
        foreach (var zipEntry in archive.Entries)
            bundle.Add(zipEntry.FullName, () => Unpack(archive, zipEntry));
        return bundle;
    }

    private static byte[] Unpack(ZipArchive archive, ZipArchiveEntry zipEntry)
    {
        // Several threads may load assets at the same time, but the archive can only be read by one.
        lock (archive)
        {
            byte[] unpacked = new byte[zipEntry.Length];
            using var stream = zipEntry.Open();
            stream.ReadExactly(unpacked);
            return unpacked;
        }
    }

    /// <summary>Adds a file of the bundle. Files with an unknown extension are ignored.</summary>
    private void Add(string fileName, Func<byte[]> read)
    {
        int dot = fileName.LastIndexOf('.');
        if (dot < 0)
            return;
        string extension = fileName[(dot + 1)..];
        var kind = AssetKind.All.FirstOrDefault(known => known.Extension == extension);
        if (kind == null)
            return;

        var entry = new Entry(fileName[..dot], kind, read);
        entries.Add(entry);
        AddKey(entry.Path, entry);

        // Templates in different folders can have the same name, so they are only found by their path.
        if (kind != AssetKind.Layout && entry.Name != entry.Path)
            AddKey(entry.Name, entry);
    }

    private void AddKey(string key, Entry entry)
    {
        if (!entriesByKey.TryGetValue(key, out var entriesOfKey))
        {
            entriesOfKey = [];
            entriesByKey[key] = entriesOfKey;
        }

        entriesOfKey.Add(entry);
    }

    private Entry? Find(string path, Type type)
    {
        if (Lifecycle == Lifecycle.Destroyed || !entriesByKey.TryGetValue(path, out var entriesOfKey))
            return null;
        foreach (var entry in entriesOfKey)
        {
            if (type.IsAssignableFrom(entry.Kind.Type))
                return entry;
        }

        return null;
    }

    /// <summary>A file of the bundle, and the asset that was created from it.</summary>
    private sealed record Entry(string Path, AssetKind Kind, Func<byte[]> Read)
    {
        // The asset is found here as long as any object uses it, also after this entry has released it.
        private readonly WeakReference<EngineObject?> reference = new(null);
        private EngineObject? keptAsset;
        private int roundsWithoutUse;

        public string Name => Path[(Path.LastIndexOf('/') + 1)..];

        /// <summary>
        /// The asset if it is in memory, otherwise null. Reading this property counts as use, and keeps the asset in
        /// memory.
        /// </summary>
        public EngineObject? Loaded
        {
            get
            {
                roundsWithoutUse = 0;
                keptAsset = reference.TryGetTarget(out var asset) ? asset : null;
                return keptAsset;
            }
            private set
            {
                keptAsset = value;
                reference.SetTarget(value);
            }
        }

        public void Age(int roundsKept)
        {
            roundsWithoutUse++;
            if (roundsWithoutUse > roundsKept)
                keptAsset = null;
        }

        /// <summary>Reads the file. Returns an asset, or the bytes of a layout. Any thread may call this.</summary>
        public object Decode() => Kind.Read == null ? Read() : Kind.Read(Read());

        /// <summary>Creates the asset from the result of <see cref="Decode"/>.</summary>
        public EngineObject Create(object decoded)
        {
            if (decoded is Asset asset)
            {
                asset.Name = Name;
                asset.Path = Path;
                Loaded = asset;
                return asset;
            }

            // The template is already known while its layout is read, so that two templates can refer to each other.
            var template = SceneObject.NewTemplate(Name);
            Loaded = template;
            LayoutReader.ReadInto(template, Path, (byte[])decoded);
            return template;
        }
    }
}
