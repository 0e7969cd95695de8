namespace Orvane.Game;

/// <summary>
/// A screen: the controller on the root object of each scene. Subclasses belong to certain screens, such as the town.
/// Features add their parts to this class in their own folders.
/// </summary>
public partial class KQ_UIBase : KQ_OBJBase, ILiveView
{
    /// <summary>The root widget. It is the parent of all new objects that have no other parent.</summary>
    public SceneObject? m_vRootUI;

    /// <summary>The parent of all popups.</summary>
    public SceneObject? m_vPopupUIs;

    /// <summary>Templates for <see cref="AddDynamicUI(int, SceneObject?, string?)"/>, by index.</summary>
    public SceneObject?[]? m_vDynamicUIs;

    /// <summary>A black sprite that covers the whole screen until a stage starts.</summary>
    public SceneObject? m_vBlackSprite;

    /// <summary>True if the back key of later screens returns to this screen.</summary>
    public bool m_bUseBack;

    /// <summary>True if the game remembers this screen as the current one, and later as the previous one.</summary>
    public bool m_bUsePrev = true;

    /// <summary>True if heroes can never be in the same team as monsters.</summary>
    public bool m_bCannotBeTeamWithMonster = true;

    /// <summary>True to stop bones from swinging, such as those of hair, on all models of this screen.</summary>
    public bool m_bDisableJiggleBONE = true;

    /// <summary>True once the fight is decided. Level scripts and the clock of the stage stop then.</summary>
    protected bool m_bLockAction;

    /// <summary>The current screen, or null while another scene loads.</summary>
    public static KQ_UIBase? a_vCurrentUI => Shared.m_vCurrentUI.OrNull();

    /// <summary>True if the current screen shares a room with other players. See <see cref="a_bUseNET"/>.</summary>
    public static bool a_bCanUseNET => Shared.m_vCurrentUI.OrNull()?.a_bUseNET ?? false;

    public static bool a_bCanWaitForNET => Shared.m_vCurrentUI.OrNull()?.a_bWaitForNET ?? false;

    public static bool a_bLockAction => Shared.m_vCurrentUI.OrNull()?.m_bLockAction ?? false;

    /// <summary>Factor for the damage on the current screen. See <see cref="a_fDR"/>.</summary>
    public static float a_fActionDR => Shared.m_vCurrentUI.OrNull()?.a_fDR ?? 1;

    public static bool a_bCannotBeTeamWithMonster => Shared.m_vCurrentUI.OrNull()?.m_bCannotBeTeamWithMonster ?? true;

    public static KQ_StageType a_eStageTYPE => Shared.m_vCurrentUI.OrNull()?.a_eStageType ?? KQ_StageType.count;

    /// <summary>True once the player has been told that the hero can fight automatically.</summary>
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

    /// <summary>True if the hero can learn a new skill.</summary>
    public static bool a_bHasNewSKILL
    {
        get => Shared.m_bHasNewSKILL;
        set => Shared.m_bHasNewSKILL = value;
    }

    public override KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.MainUI;

    public virtual KQ_UITYPE a_eUITYPE => KQ_UITYPE.Count;

    public virtual KQ_StageType a_eStageType => KQ_StageType.count;

    /// <summary>The mode that is being played on this screen. See <see cref="StageMode"/>.</summary>
    internal StageMode Mode
    {
        get
        {
            if (field == null || field.Type != a_eStageType)
                field = StageMode.Create(a_eStageType, this as KQ_PlayUI);

            return field;
        }
    }

    internal static StageMode CurrentMode => Shared.m_vCurrentUI.OrNull()?.Mode ?? StageMode.Get(KQ_StageType.count);

    /// <summary>Factor for the damage of all attacks on this screen.</summary>
    public virtual float a_fDR => 1;

    /// <summary>True if the screen shares a room with other players.</summary>
    public virtual bool a_bUseNET => false;

    /// <summary>
    /// True if the screen enters a room. The chat connects only after that. The guild's screen uses the network, but
    /// has no room.
    /// </summary>
    public virtual bool a_bWaitForNET => a_bUseNET;

    public virtual bool a_bUseBack => m_bUseBack;

    public virtual bool a_bUsePrev => m_bUsePrev;

    public SceneObject? a_vRootUI => m_vRootUI;

    public SceneObject? a_vPopupUIs => m_vPopupUIs;

    private static AllScreens Shared => Client.State<AllScreens>();

    /// <summary>Prepares the screen. <see cref="a_vCurrentUI"/> is not this screen yet while this runs.</summary>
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
        ReopenRestartMessage();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        OnTouchBackButton();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (Shared.m_vCurrentUI == this)
            Shared.m_vCurrentUI = null;

        m_vHottimeCtrls.Clear();
    }

    /// <summary>Values that all screens share.</summary>
    private sealed partial class AllScreens
    {
        public KQ_UIBase? m_vCurrentUI;
        public bool m_bActiveAutoPlayMSG;
        public bool m_bNewSkillCheckAtOnce;
        public bool m_bHasNewSKILL;
    }
}
