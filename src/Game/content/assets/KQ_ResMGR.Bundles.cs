namespace Orvane.Game;

// The bundle directory, the global bundles and the bundle of the current scene.
public partial class KQ_ResMGR
{
    public const string m_strAssetBundleConfig = "/AssetBundleConfig.quib";
    public const string m_strAssetBundleDir = "/Assets/";

    /// <summary>The file names of the global bundles, by <see cref="BUNDLE_TYPE"/>.</summary>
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
    private readonly Dictionary<string, string> m_dicSceneBundleDir = [];
    private readonly Dictionary<string, string> m_dicAssetBundleDir = [];
    private Bundle? m_vSceneAsset;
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

        /// <summary>Assets are looked for only in the bundles before this one.</summary>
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
    /// Whether the directory or a global bundle could not be read from the data folder since the last repair.
    /// </summary>
    public bool a_bContentDamaged { get; private set; }

    /// <summary>
    /// Reads the directory: the downloaded one, or the shipped one when there is no other that can be read.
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

        // Only now: until the new directory is here, the screen that shows the progress lives on the old one.
        UseDirectory(vDirectory);
    }

    public IEnumerator InitBaseAsset(KQ_WWW vWWW)
    {
        yield return vWWW.WaitForWWW();
        var vBundle = vWWW.a_vAssetBundle;
        if (!vBundle.Exists() && vWWW.a_strURL != a_strFirstBaseAssetURL)
        {
            // Without this bundle there is no message box, and so no way to offer its repair.
            using var vShipped = new KQ_WWW(a_strFirstBaseAssetURL);
            yield return vShipped.WaitForWWW();
            vBundle = vShipped.a_vAssetBundle;
        }

        m_vGlobalAssets[(int)BUNDLE_TYPE.Base] = vBundle;
    }

    public IEnumerator InitPatchUIAsset(KQ_WWW vWWW)
    {
        yield return vWWW.WaitForWWW();
        m_vSceneAsset.OrNull()?.Unload(destroyLoaded: false);
        m_vSceneAsset = vWWW.a_vAssetBundle;
        m_strSceneAsset = NameOf(BUNDLE_TYPE.PatchUI);
    }

    /// <summary>
    /// Opens a global bundle from the data folder. One that is open already serves until its successor has opened.
    /// </summary>
    public IEnumerator InitGlobalAssetBundle(BUNDLE_TYPE eType)
    {
        if (eType >= BUNDLE_TYPE.Count)
            yield break;

        var vOpening = BeginOpening(NameOf(eType));
        yield return vOpening;
        if (Opened(vOpening, NameOf(eType)) is { } vBundle)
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

    public void ClearGlobalAssetBundles()
    {
        foreach (var vBundle in m_vGlobalAssets)
            vBundle.OrNull()?.Unload(destroyLoaded: true);

        Array.Clear(m_vGlobalAssets);
        m_dicGlobalCache.Clear();
        CachingDataClear(true);
        ReclaimMemory();
    }

    /// <summary>Opens the bundle that holds the scene, unless it is the open one.</summary>
    public IEnumerator PreLoadSceneBundle(string strScene)
    {
        var strName = m_dicSceneBundleDir.GetValueOrDefault(strScene);
        if (strName == m_strSceneAsset && m_vSceneAsset.Exists())
            yield break;

        Bundle? vOpened = null;
        if (strName != null)
        {
            var vOpening = BeginOpening(strName);
            yield return vOpening;
            vOpened = Opened(vOpening, strName);
        }

        m_vSceneAsset.OrNull()?.Unload(destroyLoaded: false);
        m_vSceneAsset = vOpened;
        m_strSceneAsset = strName;
    }

    /// <summary>
    /// The downloaded file of the bundle that holds the asset; null when the directory does not list it.
    /// </summary>
    public string? GetBundlePath(string strPath) =>
        BundleNameOf(strPath) is { } strName ? a_strAssetsPath + strName : null;

    /// <summary>Opens a bundle file at once; null, with a line in the log, when it is missing or damaged.</summary>
    public static Bundle? TryOpenBundle(string strFile)
    {
        try
        {
            return Bundle.Open(strFile);
        }
        catch (Exception failure) when (Storage.IsRefusal(failure) || failure is InvalidDataException)
        {
            Log.Warning($"The bundle \"{Path.GetFileName(strFile)}\" can't be opened: {failure.Message}");
            return null;
        }
    }

    /// <summary>
    /// Forgets which content is installed, so that the patcher fetches all of it again, in this run or the next.
    /// </summary>
    public void ForgetInstalledContent()
    {
        new DownloadJournal(a_strDataPath).Clear();
        SaveLocalConfig(0);
    }

    /// <summary>Before the content of the data folder is opened anew.</summary>
    public void ResetContentDamaged() => a_bContentDamaged = false;

    private static string NameOf(BUNDLE_TYPE eType) => m_vGlobalAssetNames[(int)eType];

    // In the background, since a frame must not wait for it.
    private static void ReclaimMemory() => GarbageCollector.CollectNow(GC.MaxGeneration);

    private static Job<Bundle> BeginOpening(string strName)
    {
        var vOpening = Bundle.OpenAsync(a_strAssetsPath + strName);
        KQ_Progress.a_inst.Add(vOpening);
        return vOpening;
    }

    private static Bundle? Opened(Job<Bundle> vOpening, string strName)
    {
        if (vOpening.Error is { } vFailure)
            Log.Warning($"The bundle \"{strName}\" can't be opened: {vFailure.Message}");

        return vOpening.Value;
    }

    private static IEnumerator ReadDirectory(string strAddress, Action<JsonNode?> onAnswer)
    {
        using var vRequest = new KQ_WWW(strAddress);
        yield return vRequest.WaitForWWW();
        var vBytes = vRequest.a_vBytes ?? [];
        var vDecoding = Job.Run(() => DataFile.Decode(vBytes, DataFile.PassPhraseOf(strAddress)));
        yield return vDecoding;
        if (vDecoding.Error is { } vFailure)
            Log.Warning($"The bundle directory {strAddress} can't be read: {vFailure.Message}");

        onAnswer(vDecoding.Value);
    }

    private static void ListUnder(
        string strBundle,
        IReadOnlyList<JsonNode> vEncodedNames,
        Dictionary<string, string> dicDirectory
    )
    {
        foreach (var strName in vEncodedNames.Select(vEncoded => FieldText.Decode(vEncoded.Text)).OfType<string>())
            dicDirectory.TryAdd(strName, strBundle);
    }

    private void UseDirectory(JsonNode? vDirectory)
    {
        m_dicSceneBundleDir.Clear();
        m_dicAssetBundleDir.Clear();
        foreach (var (strBundle, vContents) in vDirectory?.Members ?? [])
        {
            ListUnder(strBundle, vContents.Rows("Scenes"), m_dicSceneBundleDir);
            ListUnder(strBundle, vContents.Rows("Assets"), m_dicAssetBundleDir);
        }
    }

    private string? BundleNameOf(string strPath) => m_dicAssetBundleDir.GetValueOrDefault(strPath.ToLowerInvariant());
}
