namespace Orvane.Game;

/// <summary>
/// The controller that every scene carries on its root object. While it lives it is the current screen.
/// </summary>
public partial class KQ_UIBase : KQ_OBJBase, ILiveView
{
    /// <summary>The screen's root widget, and the parent of dynamic objects that name no other.</summary>
    public SceneObject? m_vRootUI;

    /// <summary>The parent of every popup and dialog.</summary>
    public SceneObject? m_vPopupUIs;

    /// <summary>Templates that <c>AddDynamicUI</c> makes by index.</summary>
    public SceneObject?[]? m_vDynamicUIs;

    /// <summary>The cover over the whole screen that a stage takes away when it starts.</summary>
    public SceneObject? m_vBlackSprite;

    /// <summary>Once loaded, this scene is the one that Back returns to.</summary>
    public bool m_bUseBack;

    /// <summary>Once loaded, this scene counts as the current one, and so later as the previous.</summary>
    public bool m_bUsePrev = true;

    /// <summary>Units are refused teams with monsters.</summary>
    public bool m_bCannotBeTeamWithMonster = true;

    /// <summary>Keeps the swinging bones of all models still on this screen.</summary>
    public bool m_bDisableJiggleBONE = true;

    protected bool m_bLockAction;

    public static KQ_UIBase? a_vCurrentUI => Shared.m_vCurrentUI.OrNull();

    public static bool a_bCanUseNET => Shared.m_vCurrentUI.OrNull()?.a_bUseNET ?? false;

    public static bool a_bCanWaitForNET => Shared.m_vCurrentUI.OrNull()?.a_bWaitForNET ?? false;

    public static bool a_bLockAction => Shared.m_vCurrentUI.OrNull()?.m_bLockAction ?? false;

    public static float a_fActionDR => Shared.m_vCurrentUI.OrNull()?.a_fDR ?? 1;

    public static bool a_bCannotBeTeamWithMonster => Shared.m_vCurrentUI.OrNull()?.m_bCannotBeTeamWithMonster ?? true;

    public static KQ_StageType a_eStageTYPE => Shared.m_vCurrentUI.OrNull()?.a_eStageType ?? KQ_StageType.count;

    /// <summary>The player has been told that automatic play is available.</summary>
    public static bool m_bActiveAutoPlayMSG
    {
        get => Shared.m_bActiveAutoPlayMSG;
        set => Shared.m_bActiveAutoPlayMSG = value;
    }

    public static bool a_bNewSkillCheckAtOnce
    {
        get => Shared.m_bNewSkillCheckAtOnce;
        set => Shared.m_bNewSkillCheckAtOnce = value;
    }

    /// <summary>The character can learn a skill that it could not before.</summary>
    public static bool a_bHasNewSKILL
    {
        get => Shared.m_bHasNewSKILL;
        set => Shared.m_bHasNewSKILL = value;
    }

    public override KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.MainUI;

    public virtual KQ_UITYPE a_eUITYPE => KQ_UITYPE.Count;

    public virtual KQ_StageType a_eStageType => KQ_StageType.count;

    internal StageMode Mode =>
        field?.Type == a_eStageType ? field : field = StageMode.Create(a_eStageType, this as KQ_PlayUI);

    internal static StageMode CurrentMode => Shared.m_vCurrentUI.OrNull()?.Mode ?? StageMode.Get(KQ_StageType.count);

    /// <summary>How fast actions run on this screen.</summary>
    public virtual float a_fDR => 1;

    public virtual bool a_bUseNET => false;

    public virtual bool a_bWaitForNET => a_bUseNET;

    public virtual bool a_bUseBack => m_bUseBack;

    public virtual bool a_bUsePrev => m_bUsePrev;

    public SceneObject? a_vRootUI => m_vRootUI;

    public SceneObject? a_vPopupUIs => m_vPopupUIs;

    private static AllScreens Shared => Client.State<AllScreens>();

    /// <summary>Runs while the previous screen, or none, is still the current one.</summary>
    public virtual void InitUI() => RegUI(m_vRootUI);

    protected override void OnCreate()
    {
        JiggleBoneMax.bDISABLE = m_bDisableJiggleBONE;
        base.OnCreate();
        InitUI();

        KQ_MissionMGR.a_inst.CheckCompleteArchive();
        Shared.m_vCurrentUI = this;
        OpenMailPreviewCTRL();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        KeepRestartInSight();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        FollowReload();
        OnTouchBackButton();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (Shared.m_vCurrentUI == this)
            Shared.m_vCurrentUI = null;

        m_vHottimeCtrls.Clear();
    }

    /// <summary>What outlives a screen.</summary>
    private sealed partial class AllScreens
    {
        public KQ_UIBase? m_vCurrentUI;
        public bool m_bActiveAutoPlayMSG;
        public bool m_bNewSkillCheckAtOnce;
        public bool m_bHasNewSKILL;
    }
}
