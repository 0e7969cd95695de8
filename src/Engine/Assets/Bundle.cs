using System.IO.Compression;

namespace Orvane.Engine;

/// <summary>
/// A zip file of assets, each entry named "path.ending" (see <see cref="AssetKind"/>). Its file can be replaced while
/// it is open. Opening throws for a missing or damaged file.
/// </summary>
public sealed partial class Bundle : EngineObject
{
    private readonly Dictionary<string, List<Entry>> entries = [];
    private readonly List<Entry> all = [];

    private Bundle(string name) => Name = name;

    public string Name { get; }

    /// <summary>The path and kind of all that it holds.</summary>
    public IEnumerable<(string Path, AssetKind Kind)> Contents => all.Select(entry => (entry.Path, entry.Kind));

    public static Bundle Open(string file) => Assets.Register(ReadFile(file));

    public static Job<Bundle> OpenAsync(string file) => Job.Run(() => ReadFile(file), Assets.Register);

    public static Bundle FromBytes(string name, byte[] bytes) =>
        Assets.Register(Read(name, new MemoryStream(bytes, writable: false)));

    /// <summary>An open bundle of entries that lie anywhere, for tools and tests.</summary>
    public static Bundle FromEntries(string name, IEnumerable<(string Name, Func<byte[]> Read)> entries)
    {
        var bundle = new Bundle(name);
        foreach (var (entryName, read) in entries)
            bundle.Add(entryName, read);
        return Assets.Register(bundle);
    }

    public bool Has(string path, Type type) => Find(path, type) != null;

    /// <summary>
    /// By its path or, sprites and sounds above all, by the path's last part. The same asset every time; null if there
    /// is none.
    /// </summary>
    public T? Load<T>(string path)
        where T : EngineObject => (T?)Load(path, typeof(T));

    public EngineObject? Load(string path, Type type)
    {
        if (path.IndexOf(':') is > 0 and var colon)
            return Load<Asset>(path[..colon])?.FindPart(path[(colon + 1)..], type);
        if (Find(path, type) is not { } entry)
            return null;
        try
        {
            return entry.Loaded.OrNull() ?? entry.Make(entry.Decode());
        }
        catch (Exception failure)
        {
            Log.Error($"The asset \"{entry.Path}\" of the bundle \"{Name}\" can't be read", failure);
            return null;
        }
    }

    public Job<T?> LoadAsync<T>(string path)
        where T : EngineObject
    {
        var entry = Find(path, typeof(T));
        bool fresh = entry != null && !entry.Loaded.Exists();
        return Job.Run(
            () => fresh ? entry!.Decode() : null,
            raw => raw == null ? Load<T>(path) : (T)(entry!.Loaded.OrNull() ?? entry.Make(raw))
        );
    }

    /// <summary>
    /// Closes it. What was loaded from it stays usable unless it is destroyed with it; copies of templates always stay.
    /// </summary>
    public void Unload(bool destroyLoaded)
    {
        if (Lifecycle == Lifecycle.Destroyed)
            return;
        Lifecycle = Lifecycle.Destroyed;
        Assets.Unregister(this);
        if (!destroyLoaded)
            return;
        foreach (var entry in all)
        {
            (entry.Loaded.OrNull() as Asset)?.Destroy();
            (entry.Loaded.OrNull() as SceneObject)?.DestroyNow();
        }
    }

    /// <summary>
    /// Lets go of what nobody has asked for in so many calls of this. It stays the same asset for as long as anything
    /// else holds it.
    /// </summary>
    public void Age(int roundsKept) => all.ForEach(entry => entry.Age(roundsKept));

    public override string ToString() => $"bundle \"{Name}\"";

    internal byte[]? ReadLayout(string path) => Find(path, typeof(SceneObject))?.Read();

    // Windows replaces no open file, so there it is held in memory. Elsewhere the former file lives on until the last
    // reader lets go.
    private static Bundle ReadFile(string file) =>
        Read(
            Path.GetFileName(file),
            OperatingSystem.IsWindows()
                ? new MemoryStream(File.ReadAllBytes(file), writable: false)
                : File.OpenRead(file)
        );

    private static Bundle Read(string name, Stream bytes)
    {
        CheckSeal(name, bytes);
        var bundle = new Bundle(name);
        var archive = new ZipArchive(bytes);
        foreach (var packed in archive.Entries)
        {
            bundle.Add(packed.FullName, () =>
            {
                lock (archive)
                {
                    var unpacked = new byte[packed.Length];
                    using var stream = packed.Open();
                    stream.ReadExactly(unpacked);
                    return unpacked;
                }
            });
        }

        return bundle;
    }

    private void Add(string entryName, Func<byte[]> read)
    {
        int dot = entryName.LastIndexOf('.');
        string ending = entryName[(dot + 1)..];
        if (dot < 0 || AssetKind.All.FirstOrDefault(known => known.Extension == ending) is not { } kind)
            return;
        var entry = new Entry(entryName[..dot], kind, read);
        all.Add(entry);
        Index(entry.Path, entry);

        // Templates in different folders may share a name, so they go by their whole path.
        if (kind != AssetKind.Layout && entry.Name != entry.Path)
            Index(entry.Name, entry);
    }

    private void Index(string key, Entry entry)
    {
        if (!entries.TryGetValue(key, out var alike))
            entries[key] = alike = [];
        alike.Add(entry);
    }

    private Entry? Find(string path, Type type)
    {
        if (Lifecycle == Lifecycle.Destroyed || !entries.TryGetValue(path, out var alike))
            return null;
        foreach (var entry in alike)
        {
            if (type.IsAssignableFrom(entry.Kind.Type))
                return entry;
        }

        return null;
    }

    private sealed record Entry(string Path, AssetKind Kind, Func<byte[]> Read)
    {
        private readonly WeakReference<EngineObject?> made = new(null);
        private EngineObject? kept;
        private int idleRounds;

        /// <summary>Asking for it keeps it.</summary>
        public EngineObject? Loaded
        {
            get
            {
                idleRounds = 0;
                return kept = made.TryGetTarget(out var alive) ? alive : null;
            }
            private set => made.SetTarget(kept = value);
        }

        public void Age(int roundsKept) => kept = ++idleRounds > roundsKept ? null : kept;

        public string Name => Path[(Path.LastIndexOf('/') + 1)..];

        public object Decode() => Kind.Read == null ? Read() : Kind.Read(Read());

        public EngineObject Make(object decoded)
        {
            if (decoded is Asset asset)
            {
                (asset.Name, asset.Path) = (Name, Path);
                return Loaded = asset;
            }

            // The root is known before its layout is read, so that templates can refer to each other.
            var root = SceneObject.NewTemplate(Name);
            Loaded = root;
            LayoutReader.ReadInto(root, Path, (byte[])decoded);
            return root;
        }
    }
}
