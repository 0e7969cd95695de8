namespace Orvane.Game;

/// <summary>
/// Screen of every stage, in all modes. What differs between the modes is decided by its <see cref="StageMode"/>.
/// </summary>
public partial class KQ_PlayUI : KQ_UIBaseMMO
{
    // Value of a revival limit for stages in which the hero can be revived as often as the player likes.
    private const int NoRevivalLimit = 255;

    /// <summary>True while the player has paused. An open result window is then the pause window.</summary>
    protected bool m_bPaused;

    protected internal bool m_bCannotUseNetOnExitMission;

    /// <summary>
    /// False after a plunder has been decided. The back key and the triggers of the level then do nothing.
    /// </summary>
    protected bool m_bRealTimePlunderFlag = true;

    /// <summary>Popup of the arena that blocks play while it is open.</summary>
    protected internal SceneObject? m_vArenaReadyPopupUI;

    /// <summary>Rate by which the level script changes all damage.</summary>
    internal float m_fDR = 1;

    /// <summary>In-game display, or null before the stage has opened.</summary>
    public KQ_GamePanelCtrl? a_vGamePanel { get; protected set; }

    /// <summary>Open result window, or null. It also shows deaths and pauses.</summary>
    public KQ_ResultCtrl? a_vResultUI { get; protected set; }

    /// <summary>The hero's record of this stage.</summary>
    public KQ_StageDB? a_vStageDB { get; protected set; }

    /// <summary>List of the materials that bosses have dropped. Null except in fields.</summary>
    public KQ_ReinforceMaterialData? a_vReinforceMaterialData { get; private set; }

    /// <summary>
    /// True after play has begun. If the client then logs in to the room again, it is back after a lost connection.
    /// </summary>
    public bool a_bGameStarted { get; protected set; }

    /// <summary>
    /// True if the room has sent its list of objects, so that the client knows what has happened there.
    /// </summary>
    public bool a_bOBJReady { get; protected set; }

    /// <summary>True if this is the first stage of the game, and the player plays it for the first time.</summary>
    public bool a_bTutorialSTAGE { get; private set; }

    /// <summary>Number of revivals that the hero has left in this stage, or 255 if there is no limit.</summary>
    [NotContent]
    public int a_iRevivalLimitCount { get; set; } = NoRevivalLimit;

    public override KQ_StageType a_eStageType => StageRow?.a_eType ?? KQ_StageType.count;

    public override float a_fDR => m_fDR;

    public override bool a_bUseNET => !HasLeftRoom && IsShared;

    /// <summary>
    /// True if the stage no longer uses its room, because the connection is lost for good or the mode has ended. It
    /// does not connect again then.
    /// </summary>
    [NotContent]
    protected internal bool HasLeftRoom
    {
        get => m_bCannotUseNetOnExitMission;
        set => m_bCannotUseNetOnExitMission = value;
    }

    /// <summary>True in a shared stage without an end, in which players come and go.</summary>
    public bool a_bIsField => Mode is FieldMode;

    /// <summary>
    /// True if other players can be in the stage's room. If the player has brought bots, this client plays them alone.
    /// </summary>
    private bool IsShared
    {
        get
        {
            var bPlaysWithBots = m_vCharacterBOTs != null && Mode.BringsBots;
            return StageRow is { a_bUseNET: true } && !bPlaysWithBots;
        }
    }

    /// <summary>True after a plunder has been decided. Always false in other stages.</summary>
    private bool IsPlunderDecided => !m_bRealTimePlunderFlag;

    /// <summary>True if the screen stays black until the room has given the hero a place.</summary>
    private bool OpensDark => Mode.JoinsRunningBattle || Mode is ArenaMode;

    /// <summary>Tables of the level, such as its units, triggers and actions.</summary>
    internal static KQ_GameMGR Level => KQ_GameMGR.a_inst;

    /// <summary>Row of the stage in the stage table.</summary>
    internal KQ_StageData? StageRow => a_vStageDB?.a_vStageData;

    /// <summary>Record of the hero that plays this stage.</summary>
    internal KQ_CharacterDB? Hero => m_vMainChar.OrNull()?.a_vCharacterDB;

    /// <summary>Reads the stage that the player has entered, and prepares the hero for it.</summary>
    public void InitSTAGE()
    {
        var iStageID = KQ_ResMGR.a_inst.a_iCurrentStageID;
        var vHero = Account.GetCharacterDB();
        a_vStageDB = vHero?.GetStageDB(iStageID);
        if (vHero == null || StageRow is not { } vRow)
            return;

        // Only in a plunder can monsters be allies: they fight for the guild that owns the territory.
        m_bCannotBeTeamWithMonster = Mode is not PlunderMode;
        a_bTutorialSTAGE = iStageID == KQ_TutorialMGR.IntroStageID && KQ_TutorialMGR.a_inst.NeedToPlayINTRO();
        a_iRevivalLimitCount = vRow.a_btRevivalLimitCount;

        // Animation with which units appear, and its variant.
        m_iSpawnAnimID = vRow.a_iSpawnAnimID;
        m_iSpawnBlend = vRow.a_iSpawnBlend;

        ApplyFixedCoreLevel(vHero);
    }

    /// <summary>Some stages give all heroes the same core level, so that they are equally strong.</summary>
    private void ApplyFixedCoreLevel(KQ_CharacterDB vHero)
    {
        RevCoreLevel(vHero);
        var hasFixedCoreLevel = vHero.a_iRevCoreLevel > 0;
        if (hasFixedCoreLevel)
            vHero.UpdateSTATs();
    }

    /// <summary>
    /// Gives a hero the fixed core level of the stage, if it has one, so that all players are equally strong. The
    /// caller has to update the hero's stats.
    /// </summary>
    public override void RevCoreLevel(KQ_CharacterDB? vDB)
    {
        if (StageRow is { a_iLevelREV: > 0 } vRow)
            vDB?.a_iRevCoreLevel = vRow.a_iLevelREV;

        base.RevCoreLevel(vDB);
    }

    /// <summary>Connects the level script and the clock of the game with this stage.</summary>
    public void InitMGRs()
    {
        Level.a_vHostUI = this;
        KQ_TimeMGR.a_inst.Initialize();
    }

    /// <summary>
    /// Sets up the camera, if the stage has one that is free or that looks at a fixed unit. Other stages keep the usual
    /// camera.
    /// </summary>
    public void InitCam3D()
    {
        if (StageRow is not { a_eCamType: KQ_StageCamType.Free or KQ_StageCamType.Centered } vRow)
            return;

        var isFree = vRow.a_eCamType == KQ_StageCamType.Free;
        m_vCamera3D
            .OrNull()
            ?.InitCamera(
                isFree ? KQ_CamTYPE.free : KQ_CamTYPE.centered,
                FindUnit<KQ_UnitBase>(vRow.a_iCamCenterUNIT),
                fPitch: vRow.a_fCamPitch,
                fYaw: vRow.a_fCamDIR,
                fCenterDIR: vRow.a_fCenterDIR
            );
    }

    /// <summary>Creates the in-game display and sets up all of its parts for this stage.</summary>
    public void InitGamePanel()
    {
        a_vGamePanel = AddItem<KQ_GamePanelCtrl>(KQ_Constant.m_strGamePanelUI, m_vGameUIs);
        if (a_vGamePanel.OrNull() is not { } vPanel || StageRow is not { } vRow || !m_vMainChar.Exists())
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

        AddBossHealth(vPanel, vRow);

        // Adds the hero to the player list. Nobody has hired them (lHostID: 0), so the last value has no effect.
        NotifyList(KQ_NotifyType.Join, m_vMainChar.a_lUnitID, lHostID: 0, bMercenarySkill: true);
    }

    /// <summary>Adds up the health of all bosses. The players' shares of the damage are calculated from it.</summary>
    private static void AddBossHealth(KQ_GamePanelCtrl vPanel, KQ_StageData vRow)
    {
        foreach (var iSpawnID in vRow.a_vBossID)
        {
            var vBossSpawn = Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, iSpawnID);
            vPanel.a_iRaidBossHP += FindUnitRow(vBossSpawn)?.a_iHP ?? 0;
        }
    }

    /// <summary>
    /// Shows the latest chat lines over the stage. The first stage has none, because the chat connects only in the
    /// town, which a new player has not reached yet.
    /// </summary>
    public void InitChatPreView()
    {
        var vChat = a_vGamePanel.OrNull()?.a_vChatPreView.OrNull();
        if (a_bTutorialSTAGE)
            vChat?.Owner.SetActive(false);

        vChat?.Redraw();
    }

    public void InitReinforceMaterialData(KQ_StageType eType) =>
        a_vReinforceMaterialData = StageMode.Get(eType) is FieldMode ? new() : null;

    /// <summary>
    /// Begins play, once for each stage: at once when the player is alone, otherwise when the room has sent its
    /// objects.
    /// </summary>
    public void StartGame()
    {
        if (a_bGameStarted)
            return;

        a_vGamePanel.OrNull()?.ResetTimer();
        a_bGameStarted = true;
        OnStartGame();
        (Mode as PlunderMode)?.OnStart();
    }

    /// <summary>Assigns a hero's skills to the buttons.</summary>
    public void ResetSkillButton(KQ_CharacterDB? vDB, bool bCheckTutorial, bool bRevival) =>
        ResetSkillButton(vDB?.GetActiveCharSLOTSKILLs(), bCheckTutorial, bRevival);

    /// <summary>
    /// Assigns skills to the buttons, which makes them ready at once. After a revival, the ancient skill keeps its
    /// cooldown.
    /// </summary>
    /// <param name="vSKILLs">One skill for each slot, in the order of the slots.</param>
    /// <param name="bCheckTutorial">True if the tutorial decides which buttons are locked.</param>
    /// <param name="bRevival">True if the hero has just been revived.</param>
    public void ResetSkillButton(KQ_CharSkillBase?[]? vSKILLs, bool bCheckTutorial, bool bRevival)
    {
        if (vSKILLs == null || !m_vNetstick.CanUSE())
            return;

        var iSlotCount = (int)KQ_SkillSLOT.ancient_Active;
        if (!bRevival)
            iSlotCount++;

        for (var i = 0; i < Math.Min(vSKILLs.Length, iSlotCount); i++)
            m_vNetstick.ResetSKILL((KQ_SkillSLOT)i, vSKILLs[i], bCheckTutorial);
    }

    /// <summary>Makes all skills of a hero ready at once.</summary>
    public void ResetSkillCooltime(KQ_CharacterDB? vDB) =>
        ResetSkillButton(vDB, bCheckTutorial: false, bRevival: false);

    /// <summary>Tells the player list that a player has joined, left or changed.</summary>
    public void NotifyList(KQ_NotifyType eType, long lUserID, long lHostID, bool bMercenarySkill) =>
        a_vGamePanel.OrNull()?.Notify(eType, lUserID, lHostID, bMercenarySkill, bComeBackPlayer: false);

    protected override void OnCreate()
    {
        base.OnCreate();
        InitSTAGE();
        m_bUsePrev = false;
        Client.Current.WorkBeforeQuit = SubmitBeforeQuit;
        Client.Current.WaitsForEyes = WaitsForEyes;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (StageRow != null && m_vRoot3D.Exists())
            OpenStage();
    }

    /// <summary>Ends what applies only in this stage: the hero's fixed level, and their work as a mercenary.</summary>
    protected override void OnDestroyed()
    {
        if (StageRow is { a_iLevelREV: > 0 } && Account.GetCharacterDB() is { } vHero)
        {
            vHero.a_iRevCoreLevel = 0;
            vHero.UpdateSTATs();
        }

        KQ_ResMGR.a_inst.a_lMercenaryHost = 0;
        base.OnDestroyed();
    }

    /// <summary>Returns the unit table row of the monster that a spawn row places, or null if there is none.</summary>
    private static KQ_UnitData? FindUnitRow(KQ_SpawnData? vSpawn) =>
        Level.GetData<KQ_UnitData>(KQ_ChartType.Unit, vSpawn?.a_iUnitID ?? 0);

    /// <summary>
    /// Builds the stage in its order: camera, hero, in-game display and bots. Then enters the room, or begins play if
    /// the player is alone.
    /// </summary>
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

        // An invitation can bring the player here in the middle of a training in town.
        Account.SaveMiniGameIfPlayed();

        PrepareMainChar();
        if (a_bUseNET)
            JoinRoom();
        else
            StartGame();

        ShowAncientSet();

        // The mode comes last, because it can hide parts of the display that the other steps have shown.
        if (a_vGamePanel.OrNull() is { } vPanel)
            Mode.Open(vPanel);

        // Buffs only take effect if they are added while a stage is open, so they are loaded again here.
        Start(Account.DoAPI_LOAD_BUFFS(vWaitUI: null, onFinish: null));
    }

    /// <summary>Shows a grey icon for the ancient set that the hero has selected.</summary>
    private void ShowAncientSet()
    {
        if (Hero?.a_vAncientForce != null)
            m_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientForce);
    }

    /// <summary>Connects the main character with the in-game display and the skill buttons.</summary>
    private void PrepareMainChar()
    {
        if (!m_vMainChar.Exists())
            return;

        if (a_vGamePanel.OrNull() is { } vPanel)
        {
            m_vMainChar.ResetUnitUI(
                vPanel.a_vCharHP,
                vPanel.a_vCharEXP,
                vPanel.a_vCharLevel,
                vGaugeSprite: null,
                vMercenarySkillRoot: null
            );
            vPanel.ResetCharIcon(Account.a_btSlotIndex);
        }

        m_vMainChar.ResetSTAGE(KQ_ResMGR.a_inst.a_iCurrentStageID);
        a_vGamePanel.OrNull()?.UpdateGoldLabel();
        var vHeroRecord = Hero;
        ResetSkillButton(vHeroRecord, a_bTutorialSTAGE, bRevival: false);

        // In modes with other players, the ancient skill begins with a cooldown.
        DelayAncientSkill(vHeroRecord);
    }

    /// <summary>Connects to the stage's room. Play begins when the room has sent its objects.</summary>
    private void JoinRoom()
    {
        KQ_ResMGR.a_inst.a_vNetworkCtrl.ResetMapID(KQ_ResMGR.a_inst.a_iCurrentStageID);

        // From now on, the room gets the state of the player's stick.
        m_vNetstick.ResetUseNET(true);
        ShowGameUIs(false);
        InitGameSession();
        if (OpensDark)
            m_vBlackSprite.OrNull()?.SetActive(true);

        // In these modes, nobody can hurt a player who has just arrived.
        if (SparesNewcomers)
            m_vMainChar.OrNull()?.EnableImmotal();
    }
}
