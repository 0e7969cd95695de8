namespace Orvane.Game;

// The manager's part in a switch into a stage. It lives until the scene load after that.
public partial class KQ_GameMGR
{
    /// <summary>Off only while the switch into its own stage runs.</summary>
    public bool a_bDestroyOnLoad { get; set; } = true;

    public Vector3 a_vStartPOS { get; private set; }

    public Vector3 a_vStartDIR { get; private set; }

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
    /// Preloads what would else be read in the middle of the fight: units, their effects and the result window.
    /// </summary>
    public IEnumerator WarmingUP(float fMIN, float fRANGE)
    {
        var vModels = GetRows<KQ_UnitData>(KQ_ChartType.Unit)
            .Select(vRow => vRow.a_strModel)
            .Append(Account.GetCharacterDB()?.a_strModel)
            .ToList();
        yield return KQ_ResMGR.a_inst.PreLoadOBJs([.. vModels, KQ_Constant.m_strResultUI], fMIN, fRANGE);

        var vEffects = vModels
            .SelectMany(strPath =>
                KQ_ResMGR.a_inst.Load<SceneObject>(strPath).OrNull()?.FindAll<Animator>(alsoInactive: true) ?? []
            )
            .SelectMany(vAnimator => vAnimator.Model.OrNull()?.Clips ?? [])
            .SelectMany(vClip => vClip.Events)
            .SelectMany(vEvent => vEvent.Call.Templates);
        foreach (var strPath in vEffects.Distinct())
            Assets.Find<SceneObject>(strPath);

        foreach (
            var strPath in new[]
            {
                KQ_Constant.m_strDamageFX,
                KQ_Constant.m_strDynamicGaugeBaseFX,
                KQ_Constant.m_strLevelupNotice,
            }
        )
        {
            KQ_ResMGR.a_inst.Load<SceneObject>(strPath);
        }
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
