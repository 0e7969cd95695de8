namespace Orvane.Game;

// Assets by path: the two caches, the bundles that the directory names, and what is built into the program.
public partial class KQ_ResMGR
{
    // PERF: reading and painting a template takes far longer than copying it, and would be felt when the popup first
    // opens.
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

    private readonly Dictionary<string, Bundle?> m_dicAssetBundleCache = [];
    private readonly Dictionary<string, EngineObject?> m_dicGlobalCache = [];
    private readonly Dictionary<string, EngineObject> m_dicCache = [];

    /// <summary>
    /// The asset itself, shared with everyone who asks; templates are of the class <see cref="SceneObject"/>.
    /// </summary>
    public T? Load<T>(string? strPath)
        where T : EngineObject
    {
        if (string.IsNullOrEmpty(strPath))
            return null;

        if (m_dicGlobalCache.TryGetValue(strPath, out var vKnown) || m_dicCache.TryGetValue(strPath, out vKnown))
            return (vKnown as T).OrNull();

        var vLoaded = LoadAssetInAssetBundle<T>(strPath).OrNull() ?? Assets.Find<T>(strPath);
        if (vLoaded.Exists())
            m_dicCache[strPath] = vLoaded;

        return vLoaded;
    }

    public T? LoadAssetInAssetBundle<T>(string strPath)
        where T : EngineObject
    {
        if (BundleNameOf(strPath) is not { } strName)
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
    /// Loads an asset and keeps it across scenes. One that is missing now stays missing until the next restart.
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

    /// <summary>A new copy of a template or a material. Assets that nobody can change are shared instead.</summary>
    public T? Instantiate<T>(string? strPath)
        where T : EngineObject =>
        Load<T>(strPath).OrNull() switch
        {
            SceneObject vTemplate => vTemplate.Clone() as T,
            Material vMaterial => vMaterial.Copy() as T,
            var vShared => vShared,
        };

    public SceneObject? Instantiate(SceneObject? vTemplate) => vTemplate.OrNull()?.Clone();

    /// <summary>
    /// A copy under the parent, at the template's place in the world or else at its place relative to the parent.
    /// </summary>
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

    /// <summary>Closes the bundles opened for this scene's lookups and forgets what was loaded for it.</summary>
    public void CachingDataClear(bool bUnloadAll)
    {
        foreach (var vBundle in m_dicAssetBundleCache.Values)
            vBundle.OrNull()?.Unload(bUnloadAll);

        m_dicAssetBundleCache.Clear();
        m_dicCache.Clear();
    }

    /// <summary>
    /// Loads the paths for this scene. Half of the progress range follows the bundles to open, the rest the objects.
    /// </summary>
    public IEnumerator PreLoadOBJs(IEnumerable<string?>? vPaths, float fMIN, float fRANGE)
    {
        var vTargets = (vPaths ?? []).OfType<string>().Where(NeedsLoading).Distinct().ToList();
        if (vTargets.Count == 0)
            yield break;

        var fEnd = fMIN + fRANGE;
        var vNames = vTargets.Select(BundleNameOf).OfType<string>().Distinct().ToList();
        var dicBundles = new Dictionary<string, Bundle?>();
        foreach (var strName in vNames)
        {
            BeginProgressStep(ref fMIN, fRANGE * 0.5f / vNames.Count);
            yield return PreLoadAssetBundle(dicBundles, strName);
        }

        var fShare = (fEnd - fMIN) / vTargets.Count;
        foreach (var strTarget in vTargets)
        {
            BeginProgressStep(ref fMIN, fShare);
            if (BundleNameOf(strTarget) is { } strName && dicBundles[strName].OrNull() is { } vBundle)
            {
                // One object a frame, so that the loading screen goes on moving.
                yield return PreLoadAsset(vBundle, strTarget);
                yield return null;
            }
        }

        KQ_Progress.a_inst.Clear();
    }

    public IEnumerator PreLoadAssetBundle(Dictionary<string, Bundle?>? dicBundles, string? strName)
    {
        if (dicBundles == null || string.IsNullOrEmpty(strName) || dicBundles.ContainsKey(strName))
            yield break;

        if (!TryGetOpened(strName, out var vBundle))
        {
            var vOpening = BeginOpening(strName);
            yield return vOpening;

            // A lookup may have opened it meanwhile.
            if (TryGetOpened(strName, out vBundle))
                vOpening.Value.OrNull()?.Unload(destroyLoaded: false);
            else
                KeepOpened(strName, vBundle = Opened(vOpening, strName));
        }

        dicBundles[strName] = vBundle;
    }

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
    /// Loads what every scene after the login needs: the heroes' models, the item icon and the shared popups.
    /// </summary>
    public IEnumerator InitGlobalOBJs()
    {
        yield return KQ_GlobalChartMGR.a_inst.WarmingUP(0, 1);
        InitItemICONs();
        yield return PrepareSharedPopups();
    }

    public IEnumerator PrepareSharedPopups()
    {
        foreach (var strPath in SharedPopups)
        {
            yield return null;
            Ui.Current.Preloader.Add(LoadGlobalOBJ<SceneObject>(strPath));
        }
    }

    private static void BeginProgressStep(ref float fStart, float fWidth)
    {
        KQ_Progress.a_inst.Init(fStart, fWidth, 0, 1);
        fStart += fWidth;
    }

    /// <summary>The place among the global bundles that lookups may use, or -1.</summary>
    private static int GlobalSlotOf(string strName)
    {
        for (var iSlot = 0; iSlot < (int)BUNDLE_TYPE.PrefabTypeCount; iSlot++)
        {
            if (m_vGlobalAssetNames[iSlot] == strName)
                return iSlot;
        }

        return -1;
    }

    private bool NeedsLoading(string strPath) =>
        strPath.Length > 0 && !m_dicGlobalCache.ContainsKey(strPath) && !m_dicCache.ContainsKey(strPath);

    private bool TryGetOpened(string strName, out Bundle? vBundle)
    {
        if (GlobalSlotOf(strName) is >= 0 and var iSlot)
        {
            vBundle = m_vGlobalAssets[iSlot];
            return vBundle.Exists();
        }

        return m_dicAssetBundleCache.TryGetValue(strName, out vBundle);
    }

    private void KeepOpened(string strName, Bundle? vBundle)
    {
        if (GlobalSlotOf(strName) is >= 0 and var iSlot)
            m_vGlobalAssets[iSlot] = vBundle;
        else
            m_dicAssetBundleCache[strName] = vBundle;
    }
}
