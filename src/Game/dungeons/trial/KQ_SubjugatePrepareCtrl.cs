namespace Orvane.Game;

/// <summary>
/// Menu of the trials. The player chooses a map and a difficulty, and sees where the boss is, which guild holds each
/// map, and when the trials open.
/// </summary>
public class KQ_SubjugatePrepareCtrl : DungeonMenu
{
    /// <summary>Holds the rows of the maps.</summary>
    [Needed]
    public Grid m_vGrid = null!;

    /// <summary>Difficulty buttons, indexed by <see cref="KQ_Difficulty"/>.</summary>
    public Button[] m_vDifficultyOpens = [];

    /// <summary>Lock icons and boss marks on the difficulty buttons, indexed by <see cref="KQ_Difficulty"/>.</summary>
    public SceneObject?[]? m_vDifficultyLocks,
        m_vAppearMarks;

    /// <summary>Indexed by <see cref="KQ_SubjugatePrepareLabel"/>.</summary>
    public Label?[]? m_vLabels;

    [Needed]
    public Button m_vStartButton = null!;

    /// <summary>[0] start button, [1] opening time, which replaces the button while the trials are closed.</summary>
    public SceneObject?[]? m_vStartState;

    /// <summary>[0] shown for a map that guilds cannot hold, [1] shown for a guild territory.</summary>
    public SceneObject?[]? m_vTerritoryOccupyState;

    private readonly List<KQ_SubjugateMapItemCtrl> m_vITEMs = [];
    private KQ_SubjugateMapItemCtrl? m_vCurrentSelectITEM;
    private KQ_Difficulty m_eCurrentDifficulty;
    private Callback? m_vCloseDelegate;

    public enum KQ_SubjugatePrepareLabel
    {
        Magnification,
        Gold,
        EXP,
        OwnedRewardMin,
        OwnedRewardMax,
        participant,
        ButtonDisable,
        Contribute,
    }

    protected override string HelpUrlKey => "text_key_url_suppression_explanation";

    private KQ_StageData? SelectedStage =>
        m_vCurrentSelectITEM.OrNull()?.GetDifficultyByStageData(m_eCurrentDifficulty);

    /// <summary>Opens the menu, and loads which guilds hold the maps.</summary>
    public void ResetSubjugatePrepare(Callback? onClose)
    {
        m_vCloseDelegate = onClose;
        m_vCurrentSelectITEM = null;
        m_eCurrentDifficulty = KQ_Difficulty.easy;
        ResetITEMs();
        ResetStartButton();

        // Players only get a reward if they deal at least this part of the damage to the boss.
        float fMinDamagePercent = KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.subjugate);
        SetLabel(KQ_SubjugatePrepareLabel.Contribute, "text_key_ui_reinforce_ready_information_01", fMinDamagePercent);
        m_vNpcDialogue.Begin();
        m_vHottimeCtrl.OrNull()?.ResetEvent(KQ_StageType.subjugate, bStageUI: false);
        OnItemSelect(m_vITEMs.FirstOrDefault());

        CurrentScreen?.Start(
            Account.DoAPI_GUILD_LOAD_TERRITORYINFO(new Callback(this, nameof(TerritoryOccupyGuildReponse)))
        );
    }

    /// <summary>
    /// Completes the menu when the guilds that hold the maps have been loaded. Then explains it with the tutorial or
    /// the help page, if the player has not seen them yet.
    /// </summary>
    /// <param name="vOpenTerritories">Not used, because the menu shows all territories, also the closed ones.</param>
    public void TerritoryOccupyGuildReponse(KQ_GuildTerritoryMapData[] vOpenTerritories)
    {
        if (!Owner.Active)
            return;

        ResetTerritoryOwnedRewardLabel();
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Suppression);
        ShowHelpOnFirstVisit(
            KQ_ExplanatinTYPE.Suppression,
            bSeen: KQ_ResMGR.a_inst.a_CheckSuppressionExplanation,
            markSeen: vSettings => vSettings.a_CheckSuppressionExplanation = true
        );
    }

    public override void Redraw()
    {
        ResetStartButton();
        ResetDifficultySelect();
    }

    public void CloseSuppressionPrepare()
    {
        bool bMessageClosed = CloseMessage();
        if (!bMessageClosed)
            ExecDelegate(m_vCloseDelegate);
    }

    public void OnClick_SubjugateInfo() => OpenHelpPage();

    /// <summary>
    /// Selects a map. Shows its difficulties, and what it pays to the guild that holds it. The number of players there
    /// follows when the service has sent it.
    /// </summary>
    public void OnItemSelect(KQ_SubjugateMapItemCtrl? vMap)
    {
        if (!vMap.Exists() || vMap == m_vCurrentSelectITEM)
            return;

        m_vCurrentSelectITEM = vMap;
        foreach (var vItem in m_vITEMs)
            vItem.a_bSelect = vItem == vMap;

        ResetDifficultySelect();
        ResetTerritoryOwnedRewardLabel();
        SendConquestPlayer(vMap);
    }

    public void OnDifficultySelect(Button vButton)
    {
        m_eCurrentDifficulty = (KQ_Difficulty)Array.IndexOf(m_vDifficultyOpens, vButton);
        ResetDifficultySelect();
    }

    /// <summary>Shows how many players are on the selected map.</summary>
    /// <param name="iMapID">The easiest stage of the map that was asked about, which may no longer be selected.</param>
    public void OnConquestPlayer(int iMapID, int iCount)
    {
        var vEasiestStage = m_vCurrentSelectITEM.OrNull()?.GetDifficultyByStageData(KQ_Difficulty.easy);
        if (vEasiestStage?.a_iID == iMapID)
            SetLabel(KQ_SubjugatePrepareLabel.participant, PlainValueKey, iCount);
    }

    public void ResetStartButton()
    {
        bool bOpen = KQ_AccountCtrl.a_eSubjugateStatus == KQ_BattleStatusType.start;
        m_vStartState.ShowOnly(bOpen ? 0 : 1);

        var vScreen = CurrentScreen;
        if (vScreen == null || !vScreen.GetBattleSchedule(KQ_BattleScheduleType.subjugate, out var dtStart, out _))
            return;

        string strTime = TextFormatter.TimeOfDay(dtStart);
        SetLabel(KQ_SubjugatePrepareLabel.ButtonDisable, "text_key_ui_contents_move_plunder_time", strTime);
    }

    /// <summary>Marks the map and the difficulty at which the boss is.</summary>
    public void ResetBossMonsterAppear()
    {
        foreach (var vMap in m_vITEMs)
            vMap.ResetBossMonsterAppearMark();

        const int HideAll = -1;
        bool bBossOnMap = m_vCurrentSelectITEM.OrNull()?.HasBoss == true;
        m_vAppearMarks.ShowOnly(bBossOnMap ? (int)KQ_GameMGR.a_vSubjugateBossAppear.m_eDifficultyLevel : HideAll);
    }

    public void OnStartSubjugate()
    {
        var vStage = SelectedStage;
        if (vStage == null)
            return;

        bool bUnlocked = IsRequiredStageClear(vStage);
        if (!bUnlocked)
            return;

        var vRequest = Account.DoAPI_STAGE_START(vStage.a_iID, onFinish: new Callback(this, nameof(OnAPIComplete)));
        SendStartRequest(vStage, vRequest);
    }

    public void OnAPIComplete() => m_vStageCtrl.LoadScene();

    private void SetLabel(KQ_SubjugatePrepareLabel eLabel, string strTextKey, object vValue) =>
        ResetFormatKEY(m_vLabels.At((int)eLabel), strTextKey, vValue);

    /// <summary>Shows a row for each map. The rows are reused when the menu opens again.</summary>
    private void ResetITEMs()
    {
        // The stages of a map have the same name, one for each difficulty.
        var vMaps = GetStages(KQ_StageType.subjugate).GroupBy(vStage => vStage.a_strNameKey);
        foreach (var (i, vStages) in vMaps.Index())
        {
            var vRow = i < m_vITEMs.Count ? m_vITEMs[i] : AddMapItem();
            vRow.OrNull()?.ResetDATA([.. vStages], this);
        }

        m_vGrid.RepositionNow();
    }

    private KQ_SubjugateMapItemCtrl? AddMapItem()
    {
        var vItem = CurrentScreen?.AddItem<KQ_SubjugateMapItemCtrl>(KQ_Constant.m_strSubjugateMapItem, m_vGrid.Owner);
        if (vItem != null)
            m_vITEMs.Add(vItem);

        return vItem;
    }

    /// <summary>
    /// Asks the service how many players are on a map. <see cref="OnConquestPlayer"/> shows the answer.
    /// </summary>
    private void SendConquestPlayer(KQ_SubjugateMapItemCtrl vMap)
    {
        SetLabel(KQ_SubjugatePrepareLabel.participant, PlainValueKey, TextFormatter.NoValue);
        var vEasiestStage = vMap.GetDifficultyByStageData(KQ_Difficulty.easy);
        if (vEasiestStage != null)
            CheckSession(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_CONQUESTPLAYER_REQ(vEasiestStage.a_iID);
    }

    private void ResetDifficultyButton(KQ_Difficulty eDifficulty)
    {
        var vStage = m_vCurrentSelectITEM!.GetDifficultyByStageData(eDifficulty);
        bool bLocked = vStage == null || !IsUnlocked(vStage);
        var vButton = m_vDifficultyOpens[(int)eDifficulty];
        vButton.Chosen = eDifficulty == m_eCurrentDifficulty;
        vButton.Usable = !bLocked;
        m_vDifficultyLocks.At((int)eDifficulty)?.SetActive(bLocked);
    }

    private void ResetDifficultySelect()
    {
        for (int i = 0; i < m_vDifficultyOpens.Length; i++)
            ResetDifficultyButton((KQ_Difficulty)i);

        ResetBossMonsterAppear();
        ResetContents();
    }

    /// <summary>Shows the rewards of the selected difficulty, even if it is locked.</summary>
    private void ResetContents()
    {
        var vStage = SelectedStage;
        if (vStage == null)
            return;

        StageLock.StyleStartButton(m_vStartButton, bReady: IsUnlocked(vStage));
        ShowHeroAndStageRating(vStage);
        float fRewardFactor = KQ_FormulaData.GetSubjugateDiffcultyByRate(m_eCurrentDifficulty);
        SetLabel(KQ_SubjugatePrepareLabel.Magnification, FactorKey, fRewardFactor);
        SetLabel(KQ_SubjugatePrepareLabel.Gold, "text_key_format_reward_gold", vStage.a_lGoldinfo);
        SetLabel(KQ_SubjugatePrepareLabel.EXP, "text_key_format_reward_exp", vStage.a_lEXPinfo);
    }

    /// <summary>Shows which guild holds each map, and what the selected map pays to the guild that holds it.</summary>
    private void ResetTerritoryOwnedRewardLabel()
    {
        var vTerritories = KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA;
        foreach (var vTerritory in vTerritories)
        {
            var vMap = m_vITEMs.Find(vItem => vItem.a_strMapNameKey == vTerritory.a_strMapNameKEY);
            vMap?.ResetTitleOccupy(vTerritory.a_vOccupyDATA);
        }

        string? strSelectedMap = m_vCurrentSelectITEM.OrNull()?.a_strMapNameKey;
        ShowRewardForHolder(vTerritories.Find(vTerritory => vTerritory.a_strMapNameKEY == strSelectedMap));
    }

    /// <param name="vSelected">The selected map, or null if no guild can hold it.</param>
    private void ShowRewardForHolder(KQ_GuildTerritoryMapData? vSelected)
    {
        const int NotForGuilds = 0;
        const int GuildTerritory = 1;

        m_vTerritoryOccupyState.ShowOnly(vSelected == null ? NotForGuilds : GuildTerritory);

        int iGoldMin = vSelected?.a_iGoldMin ?? 0;
        int iGoldMax = vSelected?.a_iGoldMax ?? 0;
        SetLabel(KQ_SubjugatePrepareLabel.OwnedRewardMin, "text_key_ui_owned_guild_reward_min", iGoldMin);
        SetLabel(KQ_SubjugatePrepareLabel.OwnedRewardMax, "text_key_ui_owned_guild_reward_max", iGoldMax);
    }
}

/// <summary>Row of the trial menu that shows one map.</summary>
public class KQ_SubjugateMapItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Sprite m_vPicture = null!,
        m_vGuildFrame = null!,
        m_vGuildMark = null!;

    [Needed]
    public SceneObject m_vLockMark = null!,
        m_vAppearMark = null!;

    [Needed]
    public Label? m_vItemTITLE;

    /// <summary>The stages of the map, one for each difficulty, the easiest first.</summary>
    private KQ_StageData[] m_vStageDATA = [];

    private KQ_SubjugatePrepareCtrl? m_vMenu;

    public string a_strMapNameKey { get; private set; } = "";

    [NotContent]
    public bool a_bSelect
    {
        set => m_vButton.Chosen = value;
    }

    /// <summary>True while the boss is on this map, at any difficulty.</summary>
    public bool HasBoss
    {
        get
        {
            var vBoss = KQ_GameMGR.a_vSubjugateBossAppear;
            return vBoss.m_btAction == KQ_SubjugateBossAppear.Appeared && vBoss.m_strMapNameKey == a_strMapNameKey;
        }
    }

    /// <summary>Returns the map's stage of a difficulty, or null if there is none.</summary>
    public KQ_StageData? GetDifficultyByStageData(KQ_Difficulty eDifficulty) =>
        Array.Find(m_vStageDATA, vStage => vStage.a_eDifficulty == eDifficulty);

    /// <summary>Shows a map, or which stage unlocks it.</summary>
    /// <param name="vStages">The stages of the map, the easiest first.</param>
    public void ResetDATA(KQ_StageData[] vStages, KQ_SubjugatePrepareCtrl vMenu)
    {
        var vEasiestStage = vStages[0];
        m_vStageDATA = vStages;
        m_vMenu = vMenu;
        a_strMapNameKey = vEasiestStage.a_strNameKey ?? "";
        m_vPicture.SpriteName = vEasiestStage.a_strStageImageNameKey;

        // ResetTITLE always shows the map's name. The text of a locked map also names the stage that unlocks it.
        bool bLocked = !DungeonMenu.IsUnlocked(vEasiestStage);
        m_vLockMark.SetActive(bLocked);
        if (bLocked)
            ResetTITLE("text_key_ui_format_enter_val2", new LocalizedText(vEasiestStage.a_vRequired?.a_strNameKey));
        else
            ResetTITLE(PlainValueKey);
    }

    /// <summary>Shows under the map's name which guild holds the map.</summary>
    public void ResetTitleOccupy(KQ_GuildTerritoryOccupyDATA? vGuild)
    {
        if (vGuild == null || vGuild.a_iGuildNo <= 0)
        {
            m_vGuildFrame.Owner.SetActive(false);
            ResetTITLE("text_key_ui_format_enter_val3", new LocalizedText("text_key_ui_guild_territory_no_occupy"));
            return;
        }

        m_vGuildFrame.Owner.SetActive(true);
        ResetTITLE("text_key_ui_format_enter_val4", ColourTags.Escape(vGuild.a_strGuildName));
        CurrentScreen?.ResetGuildSymbol(vGuild.a_iSymbol, m_vGuildMark, m_vGuildFrame);
    }

    public void ResetBossMonsterAppearMark() => m_vAppearMark.SetActive(HasBoss);

    public void OnClickStage() => m_vMenu.OrNull()?.OnItemSelect(this);

    private void ResetTITLE(string strFormatKey, object? vSecondLine = null) =>
        ResetFormatKEY(m_vItemTITLE, strFormatKey, new LocalizedText(a_strMapNameKey), vSecondLine);
}
