namespace Orvane.Game;

// Loads assets by their path. They are searched for in the caches, then in the bundles, and then in the program itself.
public partial class KQ_ResMGR
{
    // PERF: popups that are prepared in advance. Otherwise the game would stop for a moment when one of them opens for
    // the first time.
    private static readonly IReadOnlyList<string> SharedPopups =
    [
        "Prefabs/UI/Common/ui_icon_set",
        KQ_Constant.m_strRewardInfoPopupUI,
        KQ_Constant.m_strDirectValuePopupUI,
        KQ_LinkResourceCtrl.m_strPopupUI,
        KQ_LinkResourcePopupCtrl.m_strItemUI,
        KQ_Constant.m_strSettingMenuUI,
        KQ_Constant.m_strSettingPopupUI,
        KQ_Constant.m_strLanguageListPopupUI,
        KQ_SettingLanguageCtrl.kLanguageItem,
        KQ_Constant.m_strMessageBoxPopupUI,
    ];

    /// <summary>Bundles that were opened for the current scene. The dictionary key is the name of the bundle.</summary>
    private readonly Dictionary<string, Bundle?> m_dicAssetBundleCache = [];

    /// <summary>Assets that stay in memory in all scenes. The dictionary key is the path.</summary>
    private readonly Dictionary<string, EngineObject?> m_dicGlobalCache = [];

    /// <summary>Assets of the current scene. The dictionary key is the path.</summary>
    private readonly Dictionary<string, EngineObject> m_dicCache = [];

    /// <summary>
    /// Returns an asset, or null if there is none with this path. Each call returns the same object, so it must not be
    /// changed. Templates are a <see cref="SceneObject"/>.
    /// </summary>
    public T? Load<T>(string? strPath)
        where T : EngineObject
    {
        if (string.IsNullOrEmpty(strPath))
            return null;

        bool isCached =
            m_dicGlobalCache.TryGetValue(strPath, out var vCached) || m_dicCache.TryGetValue(strPath, out vCached);
        if (isCached)
            return (vCached as T).OrNull();

        var vLoaded = LoadAssetInAssetBundle<T>(strPath).OrNull() ?? Assets.Find<T>(strPath);
        if (vLoaded.Exists())
            m_dicCache[strPath] = vLoaded;

        return vLoaded;
    }

    /// <summary>
    /// Loads an asset from its bundle, which is opened if necessary. Returns null if no bundle has it.
    /// </summary>
    public T? LoadAssetInAssetBundle<T>(string strPath)
        where T : EngineObject
    {
        if (FindBundleOf(strPath) is not { } strName)
            return null;

        if (!TryGetOpened(strName, out var vBundle))
        {
            vBundle = TryOpenBundle(a_strAssetsPath + strName);
            if (vBundle.Exists())
                KeepOpened(strName, vBundle);
        }

        return vBundle.OrNull()?.Load<T>(strPath);
    }

    /// <summary>
    /// Loads an asset that stays in memory in all scenes. If it is missing now, later calls return null too, until the
    /// game restarts.
    /// </summary>
    public T? LoadGlobalOBJ<T>(string? strPath)
        where T : EngineObject
    {
        if (string.IsNullOrEmpty(strPath))
            return null;

        var vLoaded = Load<T>(strPath);
        m_dicGlobalCache.TryAdd(strPath, vLoaded);
        return vLoaded;
    }

    /// <summary>
    /// Creates a copy of a template or a material. Other assets cannot be changed, so they are returned themselves.
    /// </summary>
    public T? Instantiate<T>(string? strPath)
        where T : EngineObject =>
        Load<T>(strPath).OrNull() switch
        {
            SceneObject vTemplate => vTemplate.Clone() as T,
            Material vMaterial => vMaterial.Copy() as T,
            var vShared => vShared,
        };

    public SceneObject? Instantiate(SceneObject? vTemplate) => vTemplate.OrNull()?.Clone();

    /// <summary>Creates a copy of a template below a parent object.</summary>
    /// <param name="bWorldPOS">
    /// True to keep the template's position and rotation in the world. False to use them relative to the parent.
    /// </param>
    public SceneObject? Instantiate(SceneObject? vTemplate, SceneObject? vParent, bool bWorldPOS)
    {
        if (!vTemplate.Exists())
            return null;

        var vCopy = vTemplate.Clone(vParent.OrNull());
        if (bWorldPOS)
        {
            vCopy.Position = vTemplate.Position;
            vCopy.Rotation = vTemplate.Rotation;
        }

        return vCopy;
    }

    /// <summary>Closes the bundles of the current scene, and clears its cache.</summary>
    /// <param name="bUnloadAll">True to destroy also the assets that were loaded from the bundles.</param>
    public void CachingDataClear(bool bUnloadAll)
    {
        foreach (var vBundle in m_dicAssetBundleCache.Values)
            vBundle.OrNull()?.Unload(bUnloadAll);

        m_dicAssetBundleCache.Clear();
        m_dicCache.Clear();
    }

    /// <summary>
    /// Loads assets in advance for the current scene. Opening their bundles fills the first half of the progress, and
    /// loading the assets the second half.
    /// </summary>
    /// <param name="fMIN">Where this work begins on the loading bar, from 0 to 1.</param>
    /// <param name="fRANGE">How much of the loading bar this work fills.</param>
    public IEnumerator PreLoadOBJs(IEnumerable<string?>? vPaths, float fMIN, float fRANGE)
    {
        var vMissingPaths = (vPaths ?? []).OfType<string>().Where(NeedsLoading).Distinct().ToList();
        if (vMissingPaths.Count == 0)
            yield break;

        var vBundleNames = vMissingPaths.Select(FindBundleOf).OfType<string>().Distinct().ToList();
        float fBundleRange = vBundleNames.Count > 0 ? fRANGE / 2 : 0;
        var dicBundles = new Dictionary<string, Bundle?>();
        for (int i = 0; i < vBundleNames.Count; i++)
        {
            BeginProgressStep(fMIN, fBundleRange, i, vBundleNames.Count);
            yield return PreLoadAssetBundle(dicBundles, vBundleNames[i]);
        }

        for (int i = 0; i < vMissingPaths.Count; i++)
        {
            BeginProgressStep(fMIN + fBundleRange, fRANGE - fBundleRange, i, vMissingPaths.Count);
            yield return PreLoadFrom(dicBundles, vMissingPaths[i]);
        }

        KQ_Progress.a_inst.Clear();
    }

    /// <summary>Loads an asset from one of the open bundles. Does nothing if its bundle is not open.</summary>
    private IEnumerator PreLoadFrom(Dictionary<string, Bundle?> dicBundles, string strPath)
    {
        if (FindBundleOf(strPath) is not { } strName || dicBundles[strName].OrNull() is not { } vBundle)
            yield break;

        // Only one asset is loaded in each frame, so that the loading screen stays animated.
        yield return PreLoadAsset(vBundle, strPath);
        yield return null;
    }

    /// <summary>Opens a bundle in the background, and adds it to the dictionary of the caller.</summary>
    /// <param name="dicBundles">Gets the bundle, or null if it cannot be opened.</param>
    public IEnumerator PreLoadAssetBundle(Dictionary<string, Bundle?>? dicBundles, string? strName)
    {
        if (dicBundles == null || string.IsNullOrEmpty(strName) || dicBundles.ContainsKey(strName))
            yield break;

        if (!TryGetOpened(strName, out var vBundle))
        {
            var vOpening = BeginOpening(strName);
            yield return vOpening;

            // While this coroutine was waiting, Load may have opened the bundle too.
            if (TryGetOpened(strName, out vBundle))
            {
                vOpening.Value.OrNull()?.Unload(destroyLoaded: false);
            }
            else
            {
                vBundle = GetBundleOrWarn(vOpening, strName);
                KeepOpened(strName, vBundle);
            }
        }

        dicBundles[strName] = vBundle;
    }

    /// <summary>Loads an asset for the current scene, unless it is loaded already.</summary>
    /// <param name="vBundle">The bundle with the asset. Null for an asset that is built into the program.</param>
    public IEnumerator PreLoadAsset(Bundle? vBundle, string? strPath)
    {
        if (strPath == null || !NeedsLoading(strPath))
            yield break;

        var vSource = vBundle.OrNull() ?? Assets.BuiltIn;
        var vLoaded = vSource.OrNull()?.Load<SceneObject>(strPath).OrNull()
            ?? vSource.OrNull()?.Load<EngineObject>(strPath);
        if (vLoaded.Exists())
            m_dicCache[strPath] = vLoaded;
    }

    /// <summary>
    /// Loads what all scenes after the login need: models of heroes, icons of items, and common popups.
    /// </summary>
    public IEnumerator InitGlobalOBJs()
    {
        yield return KQ_GlobalChartMGR.a_inst.WarmingUP(fMIN: 0, fRANGE: 1);
        InitItemICONs();
        yield return PrepareSharedPopups();
    }

    /// <summary>Loads the common popups, one in each frame.</summary>
    public IEnumerator PrepareSharedPopups()
    {
        foreach (var strPath in SharedPopups)
        {
            yield return null;
            Ui.Current.Preloader.Add(LoadGlobalOBJ<SceneObject>(strPath));
        }
    }

    /// <summary>Divides a range of the loading bar into equal steps, and begins one of them.</summary>
    private static void BeginProgressStep(float fStart, float fRange, int iStep, int iStepCount)
    {
        float fStepRange = fRange / iStepCount;
        KQ_Progress.a_inst.Init(fStart + iStep * fStepRange, fStepRange);
    }

    /// <summary>Returns the index of a global bundle that contains assets, or -1 if this bundle is none.</summary>
    private static int FindGlobalBundle(string strName)
    {
        for (int i = 0; i < (int)BUNDLE_TYPE.PrefabTypeCount; i++)
        {
            if (m_vGlobalAssetNames[i] == strName)
                return i;
        }

        return -1;
    }

    private bool NeedsLoading(string strPath) =>
        strPath.Length > 0 && !m_dicGlobalCache.ContainsKey(strPath) && !m_dicCache.ContainsKey(strPath);

    /// <summary>
    /// Returns true if a bundle has been opened before. It is null if it belongs to the current scene and could not be
    /// opened.
    /// </summary>
    private bool TryGetOpened(string strName, out Bundle? vBundle)
    {
        int iGlobal = FindGlobalBundle(strName);
        if (iGlobal < 0)
            return m_dicAssetBundleCache.TryGetValue(strName, out vBundle);

        vBundle = m_vGlobalAssets[iGlobal];
        return vBundle.Exists();
    }

    private void KeepOpened(string strName, Bundle? vBundle)
    {
        int iGlobal = FindGlobalBundle(strName);
        if (iGlobal < 0)
            m_dicAssetBundleCache[strName] = vBundle;
        else
            m_vGlobalAssets[iGlobal] = vBundle;
    }
}
