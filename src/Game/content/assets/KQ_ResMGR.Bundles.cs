namespace Orvane.Game;

// Opens bundles, which are files with assets. The global bundles are always open. Others are opened for a scene. A
// directory file lists which bundle contains an asset or a scene.
public partial class KQ_ResMGR
{
    public const string m_strAssetBundleConfig = "/AssetBundleConfig.quib";
    public const string m_strAssetBundleDir = "/Assets/";

    /// <summary>File names of the global bundles. The index is a <see cref="BUNDLE_TYPE"/>.</summary>
    public static readonly IReadOnlyList<string> m_vGlobalAssetNames =
    [
        "default",
        "sound",
        "fx",
        "ui",
        "base",
        "atlas",
        "patch",
        "load",
    ];

    private readonly Bundle?[] m_vGlobalAssets = new Bundle?[(int)BUNDLE_TYPE.Count];

    /// <summary>The bundle of each scene. The dictionary key is the scene.</summary>
    private readonly Dictionary<string, string> m_dicSceneBundleDir = [];

    /// <summary>The bundle of each asset. The dictionary key is the path of the asset in lower case.</summary>
    private readonly Dictionary<string, string> m_dicAssetBundleDir = [];

    /// <summary>The bundle of the current scene, or null if the scene is built into the program.</summary>
    private Bundle? m_vSceneAsset;

    /// <summary>Name of the current scene's bundle.</summary>
    private string? m_strSceneAsset;

    public enum BUNDLE_TYPE
    {
        Default = 0,
        Sound = 1,
        FX = 2,
        UI = 3,
        Base = 4,
        Atlas = 5,
        PatchUI = 6,

        /// <summary>Only the bundles before this one contain assets that can be loaded by their path.</summary>
        PrefabTypeCount = PatchUI,
        LoadUI = 7,
        Count = 8,
    }

    public static string a_strAssetsPath => a_strDataPath + m_strAssetBundleDir;

    public static string a_strAssetBundleConfigPath => a_strDataPath + m_strAssetBundleConfig;

    public static string a_strAssetBundleConfigURL => a_strDataURL + m_strAssetBundleConfig;

    public static string a_strFirstAssetBundleConfigURL => a_strStreamingAssetsURL + m_strAssetBundleConfig;

    public static string a_strBaseAssetPath => a_strAssetsPath + NameOf(BUNDLE_TYPE.Base);

    public static string a_strBaseAssetURL => a_strDataURL + m_strAssetBundleDir + NameOf(BUNDLE_TYPE.Base);

    public static string a_strFirstBaseAssetURL =>
        a_strStreamingAssetsURL + m_strAssetBundleDir + NameOf(BUNDLE_TYPE.Base);

    public static string a_strPatchUIAssetPath => a_strAssetsPath + NameOf(BUNDLE_TYPE.PatchUI);

    public static string a_strPatchUIAssetURL => a_strDataURL + m_strAssetBundleDir + NameOf(BUNDLE_TYPE.PatchUI);

    public static string a_strFirstPatchUIAssetURL =>
        a_strStreamingAssetsURL + m_strAssetBundleDir + NameOf(BUNDLE_TYPE.PatchUI);

    /// <summary>
    /// True if the directory or a global bundle could not be read. The update then downloads everything again.
    /// </summary>
    public bool a_bContentDamaged { get; private set; }

    /// <summary>
    /// Reads the directory of bundles: the downloaded one, or the installed one if there is none or it is damaged.
    /// </summary>
    public IEnumerator InitializeAssetBundle()
    {
        JsonNode? vDirectory = null;
        if (File.Exists(a_strAssetBundleConfigPath))
        {
            yield return ReadDirectory(a_strAssetBundleConfigURL, vRead => vDirectory = vRead);
            a_bContentDamaged |= vDirectory == null;
        }

        if (vDirectory == null)
            yield return ReadDirectory(a_strFirstAssetBundleConfigURL, vRead => vDirectory = vRead);

        // The old directory is replaced only now, because the current screen needs it to load its assets.
        SetDirectory(vDirectory);
    }

    /// <summary>Opens the bundle with the basic widgets, such as message boxes.</summary>
    /// <param name="vWWW">The request for the bundle's file.</param>
    public IEnumerator InitBaseAsset(KQ_WWW vWWW)
    {
        yield return vWWW.WaitForWWW();
        var vBundle = vWWW.a_vAssetBundle;
        if (!vBundle.Exists() && vWWW.a_strURL != a_strFirstBaseAssetURL)
        {
            // The downloaded file is damaged. The installed one is needed to show a message box that offers to repair
            // it. Its bundle stays open after the request.
            using var vInstalled = new KQ_WWW(a_strFirstBaseAssetURL);
            yield return vInstalled.WaitForWWW();
            vBundle = vInstalled.a_vAssetBundle;
        }

        m_vGlobalAssets[(int)BUNDLE_TYPE.Base] = vBundle;
    }

    /// <summary>Opens the bundle with the scene of the update.</summary>
    public IEnumerator InitPatchUIAsset(KQ_WWW vWWW)
    {
        yield return vWWW.WaitForWWW();
        m_vSceneAsset.OrNull()?.Unload(destroyLoaded: false);
        m_vSceneAsset = vWWW.a_vAssetBundle;
        m_strSceneAsset = NameOf(BUNDLE_TYPE.PatchUI);
    }

    /// <summary>
    /// Opens a global bundle from the data folder. If it is open already, the old version is used until the new one is
    /// open.
    /// </summary>
    public IEnumerator InitGlobalAssetBundle(BUNDLE_TYPE eType)
    {
        if (eType >= BUNDLE_TYPE.Count)
            yield break;

        var vOpening = BeginOpening(NameOf(eType));
        yield return vOpening;
        var vBundle = GetBundleOrWarn(vOpening, NameOf(eType));
        if (vBundle != null)
        {
            m_vGlobalAssets[(int)eType].OrNull()?.Unload(destroyLoaded: false);
            m_vGlobalAssets[(int)eType] = vBundle;
        }
        else
        {
            a_bContentDamaged = true;
        }
    }

    public IEnumerator InitDefaultAsset() => InitGlobalAssetBundle(BUNDLE_TYPE.Default);

    public IEnumerator InitSoundAsset() => InitGlobalAssetBundle(BUNDLE_TYPE.Sound);

    public IEnumerator InitFXAsset() => InitGlobalAssetBundle(BUNDLE_TYPE.FX);

    public IEnumerator InitUIAsset() => InitGlobalAssetBundle(BUNDLE_TYPE.UI);

    public IEnumerator InitAtlasAsset() => InitGlobalAssetBundle(BUNDLE_TYPE.Atlas);

    public IEnumerator InitLoadUIAsset() => InitGlobalAssetBundle(BUNDLE_TYPE.LoadUI);

    public IEnumerator ReloadBaseAsset() => InitGlobalAssetBundle(BUNDLE_TYPE.Base);

    /// <summary>Closes all bundles and destroys everything that was loaded from them.</summary>
    public void ClearGlobalAssetBundles()
    {
        foreach (var vBundle in m_vGlobalAssets)
            vBundle.OrNull()?.Unload(destroyLoaded: true);

        Array.Clear(m_vGlobalAssets);
        m_dicGlobalCache.Clear();
        CachingDataClear(bUnloadAll: true);
        ReclaimMemory();
    }

    /// <summary>Opens the bundle of a scene, and closes that of the scene before.</summary>
    public IEnumerator PreLoadSceneBundle(string strScene)
    {
        string? strName = m_dicSceneBundleDir.GetValueOrDefault(strScene);
        bool isOpen = strName == m_strSceneAsset && m_vSceneAsset.Exists();
        if (isOpen)
            yield break;

        Bundle? vOpened = null;
        if (strName != null)
        {
            var vOpening = BeginOpening(strName);
            yield return vOpening;
            vOpened = GetBundleOrWarn(vOpening, strName);
        }

        m_vSceneAsset.OrNull()?.Unload(destroyLoaded: false);
        m_vSceneAsset = vOpened;
        m_strSceneAsset = strName;
    }

    /// <summary>Returns the file of the bundle with an asset, or null if no bundle has it.</summary>
    public string? GetBundlePath(string strPath)
    {
        string? strName = FindBundleOf(strPath);
        return strName == null ? null : a_strAssetsPath + strName;
    }

    /// <summary>Opens a bundle at once. If the file is missing or damaged, logs a warning and returns null.</summary>
    public static Bundle? TryOpenBundle(string strFile)
    {
        try
        {
            return Bundle.Open(strFile);
        }
        catch (Exception failure) when (Storage.IsDiskError(failure) || failure is InvalidDataException)
        {
            Log.Warning($"The bundle \"{Path.GetFileName(strFile)}\" can't be opened: {failure.Message}");
            return null;
        }
    }

    /// <summary>
    /// Makes the next update download all content again. It runs at the next start, or when the update is restarted.
    /// </summary>
    public void ForgetInstalledContent()
    {
        new DownloadJournal(a_strDataPath).Clear();
        SaveLocalConfig(iVersion: 0);
    }

    /// <summary>Call this before the content is opened again.</summary>
    public void ResetContentDamaged() => a_bContentDamaged = false;

    private static string NameOf(BUNDLE_TYPE eType) => m_vGlobalAssetNames[(int)eType];

    // PERF: the garbage collector runs on another thread, so that no frame has to wait for it.
    private static void ReclaimMemory() => GarbageCollector.CollectNow(GC.MaxGeneration);

    private static Job<Bundle> BeginOpening(string strName)
    {
        var vOpening = Bundle.OpenAsync(a_strAssetsPath + strName);
        KQ_Progress.a_inst.Add(vOpening);
        return vOpening;
    }

    /// <summary>Returns the opened bundle. If it could not be opened, logs a warning and returns null.</summary>
    private static Bundle? GetBundleOrWarn(Job<Bundle> vOpening, string strName)
    {
        if (vOpening.Error is { } vFailure)
            Log.Warning($"The bundle \"{strName}\" can't be opened: {vFailure.Message}");

        return vOpening.Value;
    }

    /// <param name="onRead">Gets the directory, or null if it cannot be read.</param>
    private static IEnumerator ReadDirectory(string strAddress, Action<JsonNode?> onRead)
    {
        using var vRequest = new KQ_WWW(strAddress);
        yield return vRequest.WaitForWWW();
        var vBytes = vRequest.a_vBytes ?? [];
        var vDecoding = Job.Run(() => DataFile.Decode(vBytes, DataFile.PassPhraseOf(strAddress)));
        yield return vDecoding;
        if (vDecoding.Error is { } vFailure)
            Log.Warning($"The bundle directory {strAddress} can't be read: {vFailure.Message}");

        onRead(vDecoding.Value);
    }

    /// <summary>
    /// Adds the assets or scenes of a bundle to a directory. If a name appears twice, the first bundle wins.
    /// </summary>
    private static void AddContents(
        Dictionary<string, string> dicDirectory,
        IReadOnlyList<JsonNode> vEncodedNames,
        string strBundle
    )
    {
        foreach (var vEncodedName in vEncodedNames)
        {
            if (FieldText.Decode(vEncodedName.Text) is { } strName)
                dicDirectory.TryAdd(strName, strBundle);
        }
    }

    private void SetDirectory(JsonNode? vDirectory)
    {
        m_dicSceneBundleDir.Clear();
        m_dicAssetBundleDir.Clear();
        foreach (var (strBundle, vContents) in vDirectory?.Members ?? [])
        {
            AddContents(m_dicSceneBundleDir, vContents.Rows("Scenes"), strBundle);
            AddContents(m_dicAssetBundleDir, vContents.Rows("Assets"), strBundle);
        }
    }

    /// <summary>Returns the name of the bundle with an asset, or null if no bundle has it.</summary>
    private string? FindBundleOf(string strPath) => m_dicAssetBundleDir.GetValueOrDefault(strPath.ToLowerInvariant());
}
