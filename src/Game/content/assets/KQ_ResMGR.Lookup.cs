namespace Orvane.Game;

// Assets by path: the two caches, the bundles that the directory names, and what is built into the program.
public partial class KQ_ResMGR
{
    // PERF: reading and painting a template takes far longer than copying it, and would be felt when the popup first opens.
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

    /// <summary>The asset itself, shared with everyone who asks; templates are of the class <see cref="SceneObject"/>.</summary>
    public T? Load<T>(string? strPath)
        where T : EngineObject
    {
        if (string.IsNullOrEmpty(strPath))
            return null;

        if (m_dicGlobalCache.TryGetValue(strPath, out var known) || m_dicCache.TryGetValue(strPath, out known))
            return (known as T).OrNone();

        var loaded = LoadAssetInAssetBundle<T>(strPath).OrNone() ?? Assets.Find<T>(strPath);
        if (loaded.Exists())
            m_dicCache[strPath] = loaded;

        return loaded;
    }

    public T? LoadAssetInAssetBundle<T>(string strPath)
        where T : EngineObject
    {
        if (BundleNameOf(strPath) is not { } name)
            return null;

        if (!TryGetOpened(name, out var bundle))
        {
            bundle = TryOpenBundle(a_strAssetsPath + name);
            if (bundle.Exists())
                KeepOpened(name, bundle);
        }

        return bundle.OrNone()?.Load<T>(strPath);
    }

    /// <summary>Loads an asset and keeps it across scenes. One that is missing now stays missing until the next restart.</summary>
    public T? LoadGlobalOBJ<T>(string? strPath)
        where T : EngineObject
    {
        if (string.IsNullOrEmpty(strPath))
            return null;

        var loaded = Load<T>(strPath);
        m_dicGlobalCache.TryAdd(strPath, loaded);
        return loaded;
    }

    /// <summary>A new copy of a template or a material. Assets that nobody can change are shared instead.</summary>
    public T? Instantiate<T>(string? strPath)
        where T : EngineObject => Load<T>(strPath).OrNone() switch
        {
            SceneObject template => template.Clone() as T,
            Material material => material.Copy() as T,
            var shared => shared,
        };

    public SceneObject? Instantiate(SceneObject? vTemplate) => vTemplate.OrNone()?.Clone();

    /// <summary>A copy under the parent, at the template's place in the world or else at its place relative to the parent.</summary>
    public SceneObject? Instantiate(SceneObject? vTemplate, SceneObject? vParent, bool bWorldPOS)
    {
        if (!vTemplate.Exists())
            return null;

        var copy = vTemplate.Clone(vParent.OrNone());
        if (bWorldPOS)
        {
            copy.Position = vTemplate.Position;
            copy.Rotation = vTemplate.Rotation;
        }

        return copy;
    }

    /// <summary>Closes the bundles opened for this scene's lookups and forgets what was loaded for it.</summary>
    public void CachingDataClear(bool bUnloadAll)
    {
        foreach (var bundle in m_dicAssetBundleCache.Values)
            bundle.OrNone()?.Unload(bUnloadAll);

        m_dicAssetBundleCache.Clear();
        m_dicCache.Clear();
    }

    /// <summary>Loads the paths for this scene. Half of the progress range follows the bundles to open, the rest the objects.</summary>
    public IEnumerator PreLoadOBJs(IEnumerable<string?>? vPaths, float fMIN, float fRANGE)
    {
        var targets = (vPaths ?? []).OfType<string>().Where(NeedsLoading).Distinct().ToList();
        if (targets.Count == 0)
            yield break;

        var end = fMIN + fRANGE;
        var names = targets.Select(BundleNameOf).OfType<string>().Distinct().ToList();
        var bundles = new Dictionary<string, Bundle?>();
        foreach (var name in names)
        {
            BeginProgressStep(ref fMIN, fRANGE * 0.5f / names.Count);
            yield return PreLoadAssetBundle(bundles, name);
        }

        var share = (end - fMIN) / targets.Count;
        foreach (var target in targets)
        {
            BeginProgressStep(ref fMIN, share);
            if (BundleNameOf(target) is { } name && bundles[name].OrNone() is { } bundle)
            {
                // One object a frame, so that the loading screen goes on moving.
                yield return PreLoadAsset(bundle, target);
                yield return null;
            }
        }

        KQ_Progress.a_inst.Clear();
    }

    public IEnumerator PreLoadAssetBundle(Dictionary<string, Bundle?>? dicBundles, string? strName)
    {
        if (dicBundles == null || string.IsNullOrEmpty(strName) || dicBundles.ContainsKey(strName))
            yield break;

        if (!TryGetOpened(strName, out var bundle))
        {
            var opening = BeginOpening(strName);
            yield return opening;

            // A lookup may have opened it meanwhile.
            if (TryGetOpened(strName, out bundle))
                opening.Value.OrNone()?.Unload(destroyLoaded: false);
            else
                KeepOpened(strName, bundle = Opened(opening, strName));
        }

        dicBundles[strName] = bundle;
    }

    public IEnumerator PreLoadAsset(Bundle? vBundle, string? strPath)
    {
        if (strPath == null || !NeedsLoading(strPath))
            yield break;

        var source = vBundle.OrNone() ?? Assets.BuiltIn;
        var loaded = source.OrNone()?.Load<SceneObject>(strPath).OrNone() ?? source.OrNone()?.Load<EngineObject>(strPath);
        if (loaded.Exists())
            m_dicCache[strPath] = loaded;
    }

    /// <summary>Loads what every scene after the login needs: the heroes' models, the item icon and the shared popups.</summary>
    public IEnumerator InitGlobalOBJs()
    {
        yield return KQ_GlobalChartMGR.a_inst.WarmingUP(0, 1);
        InitItemICONs();
        yield return PrepareSharedPopups();
    }

    public IEnumerator PrepareSharedPopups()
    {
        foreach (var path in SharedPopups)
        {
            yield return null;
            Ui.Current.Forecast.Add(LoadGlobalOBJ<SceneObject>(path));
        }
    }

    private static void BeginProgressStep(ref float start, float width)
    {
        KQ_Progress.a_inst.Init(start, width, 0, 1);
        start += width;
    }

    /// <summary>The place among the global bundles that lookups may use, or -1.</summary>
    private static int GlobalSlotOf(string name)
    {
        for (var slot = 0; slot < (int)BUNDLE_TYPE.PrefabTypeCount; slot++)
        {
            if (m_vGlobalAssetNames[slot] == name)
                return slot;
        }

        return -1;
    }

    private bool NeedsLoading(string path) => path.Length > 0 && !m_dicGlobalCache.ContainsKey(path) && !m_dicCache.ContainsKey(path);

    private bool TryGetOpened(string name, out Bundle? bundle)
    {
        if (GlobalSlotOf(name) is >= 0 and var slot)
        {
            bundle = m_vGlobalAssets[slot];
            return bundle.Exists();
        }

        return m_dicAssetBundleCache.TryGetValue(name, out bundle);
    }

    private void KeepOpened(string name, Bundle? bundle)
    {
        if (GlobalSlotOf(name) is >= 0 and var slot)
            m_vGlobalAssets[slot] = bundle;
        else
            m_dicAssetBundleCache[name] = bundle;
    }
}
