namespace Orvane.Game;

// Loading a level. The manager exists until the scene after the stage is loaded.
public partial class KQ_GameMGR
{
    /// <summary>
    /// True if the manager is destroyed when the next scene is loaded. False while its own stage is being loaded.
    /// </summary>
    public bool a_bDestroyOnLoad { get; set; } = true;

    /// <summary>Place and direction in which the hero starts.</summary>
    public Vector3 a_vStartPOS { get; private set; }

    public Vector3 a_vStartDIR { get; private set; }

    /// <summary>Loads the tables of a level, and connects their rows with each other.</summary>
    public IEnumerator Load(string strFile, Vector3 vStartPOS, Vector3 vStartDIR)
    {
        a_vStartPOS = vStartPOS;
        a_vStartDIR = vStartDIR;
        a_vTriggers = null;
        a_bLoadFailed = false;
        yield return Load(KQ_ChartFILE.OfLevel(strFile));
        ArrangeLevel();
    }

    /// <summary>
    /// Loads everything that the fight will need soon, because loading it during the fight would interrupt the game:
    /// units, their effects and the result window.
    /// </summary>
    /// <param name="fMIN">Where the progress bar begins.</param>
    /// <param name="fRANGE">How far the progress bar moves.</param>
    public IEnumerator WarmingUP(float fMIN, float fRANGE)
    {
        var vModels = GetRows<KQ_UnitData>(KQ_ChartType.Unit)
            .Select(vRow => vRow.a_strModel)
            .Append(Account.GetCharacterDB()?.a_strModel)
            .ToList();
        yield return KQ_ResMGR.a_inst.PreLoadOBJs([.. vModels, KQ_Constant.m_strResultUI], fMIN, fRANGE);

        // Assets.Find also loads what it finds.
        foreach (var strPath in vModels.SelectMany(EffectsOf).Distinct())
            Assets.Find<SceneObject>(strPath);

        KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strDamageFX);
        KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strDynamicGaugeBaseFX);
        KQ_ResMGR.a_inst.Load<SceneObject>(KQ_Constant.m_strLevelupNotice);
    }

    /// <summary>Returns the template paths of all effects that a model's animations can start.</summary>
    private static IEnumerable<string> EffectsOf(string? strModel)
    {
        var vAnimators = KQ_ResMGR.a_inst.Load<SceneObject>(strModel).OrNull()?.FindAll<Animator>(alsoInactive: true);
        return (vAnimators ?? [])
            .SelectMany(vAnimator => vAnimator.Model.OrNull()?.Clips ?? [])
            .SelectMany(vClip => vClip.Events)
            .SelectMany(vEvent => vEvent.Call.Templates);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Scenes.Loaded += OnSceneLoaded;
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Scenes.Loaded -= OnSceneLoaded;
    }

    private void OnSceneLoaded()
    {
        if (a_bDestroyOnLoad)
            KQ_SingletonOBJ<KQ_GameMGR>.Destroy();
    }
}
