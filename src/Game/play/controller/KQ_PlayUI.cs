namespace Orvane.Game;

/// <summary>The controller of every stage, whatever its mode.</summary>
public partial class KQ_PlayUI : KQ_UIBaseMMO
{
    private const int NoRevivalLimit = 255;

    /// <summary>The player has paused, so that a result window is the pause window.</summary>
    protected bool m_bPaused;

    /// <summary>From now on the stage counts as offline: the room is lost, or its mode has ended.</summary>
    protected internal bool m_bCannotUseNetOnExitMission;

    /// <summary>Cleared when a plunder is settled, which stops the back key and the level's steady triggers.</summary>
    protected bool m_bRealTimePlunderFlag = true;

    /// <summary>Blocks play while it is shown.</summary>
    protected internal SceneObject? m_vArenaReadyPopupUI;

    internal float m_fDR = 1;

    /// <summary>The panel over the stage, once it has been made.</summary>
    public KQ_GamePanelCtrl? a_vGamePanel { get; protected set; }

    /// <summary>The result window while there is one.</summary>
    public KQ_ResultCtrl? a_vResultUI { get; protected set; }

    /// <summary>The character's record of the running stage.</summary>
    public KQ_StageDB? a_vStageDB { get; protected set; }

    /// <summary>The materials that have dropped; only a field has this log.</summary>
    public KQ_ReinforceMaterialData? a_vReinforceMaterialData { get; private set; }

    /// <summary>The game has begun, so that a login to its room is a return.</summary>
    public bool a_bGameStarted { get; protected set; }

    /// <summary>The room's list of objects has arrived.</summary>
    public bool a_bOBJReady { get; protected set; }

    /// <summary>This is the first stage, played for the first time.</summary>
    public bool a_bTutorialSTAGE { get; private set; }

    /// <summary>The revivals that are left; 255 is no limit.</summary>
    [NotContent]
    public int a_iRevivalLimitCount { get; set; } = NoRevivalLimit;

    public override KQ_StageType a_eStageType => Row?.a_eType ?? KQ_StageType.count;

    public override float a_fDR => m_fDR;

    public override bool a_bUseNET => !m_bCannotUseNetOnExitMission && IsShared;

    /// <summary>A field has no end of its own: players come and go as they like.</summary>
    public bool a_bIsField => Mode is FieldMode;

    /// <summary>Others are in its room. Bots that the player has brought are played by this client alone.</summary>
    private bool IsShared => Row is { a_bUseNET: true } && (m_vCharacterBOTs == null || !Mode.BringsBots);

    /// <summary>The screen stays dark until the player has his place.</summary>
    private bool OpensDark => Mode.JoinsRunningBattle || Mode is ArenaMode;

    internal static KQ_GameMGR Level => KQ_GameMGR.a_inst;

    internal KQ_StageData? Row => a_vStageDB?.a_vStageData;

    internal KQ_CharacterDB? Hero => m_vMainChar.OrNull()?.a_vCharacterDB;

    public void InitSTAGE()
    {
        var iStageID = KQ_ResMGR.a_inst.a_iCurrentStageID;
        var vHero = Account.GetCharacterDB();
        a_vStageDB = vHero?.GetStageDB(iStageID);
        if (vHero == null || Row is not { } vRow)
            return;

        m_bCannotBeTeamWithMonster = Mode is not PlunderMode;
        a_bTutorialSTAGE = iStageID == KQ_TutorialMGR.IntroStageID && KQ_TutorialMGR.a_inst.NeedToPlayINTRO();
        a_iRevivalLimitCount = vRow.a_btRevivalLimitCount;
        RevCoreLevel(vHero);
        if (vHero.a_iRevCoreLevel > 0)
            vHero.UpdateSTATs();

        (m_iSpawnAnimID, m_iSpawnBlend) = (vRow.a_iSpawnAnimID, vRow.a_iSpawnBlend);
    }

    public override void RevCoreLevel(KQ_CharacterDB? vDB)
    {
        if (Row is { a_iLevelREV: > 0 } vRow)
            vDB?.a_iRevCoreLevel = vRow.a_iLevelREV;

        base.RevCoreLevel(vDB);
    }

    public void InitMGRs()
    {
        Level.a_vHostUI = this;
        KQ_TimeMGR.a_inst.Initialize();
    }

    public void InitCam3D()
    {
        if (Row is { a_eCamType: KQ_StageCamType.Free or KQ_StageCamType.Centered } vRow)
        {
            m_vCamera3D
                .OrNull()
                ?.InitCamera(
                    vRow.a_eCamType == KQ_StageCamType.Free ? KQ_CamTYPE.free : KQ_CamTYPE.centered,
                    FindUnit<KQ_UnitBase>(vRow.a_iCamCenterUNIT),
                    vRow.a_fCamPitch,
                    vRow.a_fCamDIR,
                    vRow.a_fCenterDIR
                );
        }
    }

    public void InitGamePanel()
    {
        a_vGamePanel = AddItem<KQ_GamePanelCtrl>(KQ_Constant.m_strGamePanelUI, m_vGameUIs);
        if (a_vGamePanel.OrNull() is not { } vPanel || Row is not { } vRow || !m_vMainChar.Exists())
            return;

        vPanel.SetPartyMemberUnitID(m_vMainChar.a_lUnitID);
        vPanel.InitStageResult(vRow);
        vPanel.InitPlayerListButton(vRow.a_eType);
        vPanel.InitStageInfo(vRow);
        vPanel.InitAutoPlayButton(vRow.a_eType, !a_bTutorialSTAGE);
        vPanel.InitFixLocationButton(vRow.a_eType);
        vPanel.InitPauseButton(vRow.a_eType);
        vPanel.InitAutoSetting(!a_bTutorialSTAGE);
        vPanel.InitMelee();
        vPanel.a_vPotionCtrl.OrNull()?.ResetCTRL(vRow, m_vMainChar);
        vPanel.a_iRaidBossHP += vRow.a_vBossID.Sum(iID =>
            UnitOf(Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, iID))?.a_iHP ?? 0
        );
        NotifyList(KQ_NotifyType.Join, m_vMainChar.a_lUnitID, 0, bMercenarySkill: true);
    }

    public void InitChatPreView()
    {
        // The chat connects only in the town, which a new player has yet to reach.
        if (a_bTutorialSTAGE)
            a_vGamePanel.OrNull()?.a_vChatPreView.OrNull()?.Owner.SetActive(false);

        a_vGamePanel.OrNull()?.a_vChatPreView.OrNull()?.Redraw();
    }

    public void InitReinforceMaterialData(KQ_StageType eType) =>
        a_vReinforceMaterialData = StageMode.Get(eType) is FieldMode ? new() : null;

    public void StartGame()
    {
        if (a_bGameStarted)
            return;

        a_vGamePanel.OrNull()?.ResetTimer();
        a_bGameStarted = true;
        OnStartGame();
        (Mode as PlunderMode)?.OnStart();
    }

    public void ResetSkillButton(KQ_CharacterDB? vDB, bool bCheckTutorial, bool bRevival) =>
        ResetSkillButton(vDB?.GetActiveCharSLOTSKILLs(), bCheckTutorial, bRevival);

    /// <summary>A revival leaves the ancient skill's button as it is.</summary>
    public void ResetSkillButton(KQ_CharSkillBase?[]? vSKILLs, bool bCheckTutorial, bool bRevival)
    {
        var iSlots = Math.Min(vSKILLs?.Length ?? 0, (int)KQ_SkillSLOT.ancient_Active + (bRevival ? 0 : 1));
        for (var i = 0; i < iSlots && m_vNetstick.CanUSE(); i++)
            m_vNetstick.ResetSKILL((KQ_SkillSLOT)i, vSKILLs![i], bCheckTutorial);
    }

    public void ResetSkillCooltime(KQ_CharacterDB? vDB) =>
        ResetSkillButton(vDB, bCheckTutorial: false, bRevival: false);

    public void NotifyList(KQ_NotifyType eType, long lUserID, long lHostID, bool bMercenarySkill) =>
        a_vGamePanel.OrNull()?.Notify(eType, lUserID, lHostID, bMercenarySkill, bComeBackPlayer: false);

    protected override void OnCreate()
    {
        base.OnCreate();
        InitSTAGE();
        m_bUsePrev = false;
        (Client.Current.WorkBeforeQuit, Client.Current.WaitsForEyes) = (SettleAtOnce, WaitsForEyes);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (Row != null && m_vRoot3D.Exists())
            OpenStage();
    }

    protected override void OnDestroyed()
    {
        if (Row is { a_iLevelREV: > 0 } && Account.GetCharacterDB() is { } vHero)
        {
            vHero.a_iRevCoreLevel = 0;
            vHero.UpdateSTATs();
        }

        // Wherever he goes from here, a mercenary leaves his host behind.
        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
        base.OnDestroyed();
    }

    private static KQ_UnitData? UnitOf(KQ_SpawnData? vSpawn) =>
        Level.GetData<KQ_UnitData>(KQ_ChartType.Unit, vSpawn?.a_iUnitID ?? 0);

    private void OpenStage()
    {
        InitCam3D();
        InitMGRs();
        InitMainChar(Level.a_vStartPOS, Level.a_vStartDIR);
        InitGamePanel();
        InitBOTs();
        InitChatPreView();
        InitReinforceMaterialData(a_eStageType);
        CreateBuffRoot(a_vGamePanel.OrNull()?.a_vBuffUI);
        Account.SaveMiniGameIfPlayed();

        PrepareMainChar();
        if (a_bUseNET)
            JoinRoom();
        else
            StartGame();

        if (Hero?.a_vAncientForce != null)
            m_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientForce);

        if (a_vGamePanel.OrNull() is { } vPanel)
            Mode.Open(vPanel);

        // Last, since a buff's rates count only once they are added on this screen, and must not shorten the buttons'
        // cooldowns.
        Start(Account.DoAPI_LOAD_BUFFS(null, null));
    }

    private void PrepareMainChar()
    {
        if (!m_vMainChar.Exists())
            return;

        if (a_vGamePanel.OrNull() is { } vPanel)
        {
            m_vMainChar.ResetUnitUI(vPanel.a_vCharHP, vPanel.a_vCharEXP, vPanel.a_vCharLevel, null, null);
            vPanel.ResetCharIcon(Account.a_btSlotIndex);
        }

        m_vMainChar.ResetSTAGE(KQ_ResMGR.a_inst.a_iCurrentStageID);
        a_vGamePanel.OrNull()?.AddGold(false);
        ResetSkillButton(Hero, a_bTutorialSTAGE, bRevival: false);
        if (Mode.HasOtherPlayers)
            Hero?.GetSKILL(KQ_SkillSLOT.ancient_Active)?.AncinetFirstReuseTime();
    }

    // Play starts when the room has sent its objects.
    private void JoinRoom()
    {
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(KQ_ResMGR.a_inst.a_iCurrentStageID);
        m_vNetstick.ResetUseNET(true);
        ShowGameUIs(false);
        InitGameSession();
        if (OpensDark)
            m_vBlackSprite.OrNull()?.SetActive(true);

        if (SparesNewcomers)
            m_vMainChar.OrNull()?.EnableImmotal();
    }
}
