namespace Orvane.Game;

/// <summary>The menu of the trials: their maps with boss and holder, the difficulty, and when the gates open.</summary>
public class KQ_SubjugatePrepareCtrl : DungeonMenu
{
    [Needed] public Grid m_vGrid = null!;
    /// <summary>By difficulty.</summary>
    public Button[] m_vDifficultyOpens = [];
    /// <summary>By difficulty.</summary>
    public SceneObject?[]? m_vDifficultyLocks, m_vAppearMarks;
    /// <summary>By <see cref="KQ_SubjugatePrepareLabel"/>.</summary>
    public Label?[]? m_vLabels;
    /// <summary>The start button, and what stands there while the trials are closed.</summary>
    public SceneObject?[]? m_vStartState;
    /// <summary>For a map that is no guild territory, and for one that is.</summary>
    public SceneObject?[]? m_vTerritoryOccupyState;

    private readonly List<KQ_SubjugateMapItemCtrl> m_vITEMs = [];
    private KQ_SubjugateMapItemCtrl? m_vCurrentSelectITEM;
    private KQ_Difficulty m_eCurrentDifficulty;
    private Callback? m_vCloseDelegate;

    public enum KQ_SubjugatePrepareLabel { Magnification, Gold, EXP, OwnedRewardMin, OwnedRewardMax, participant, ButtonDisable,
        Contribute }

    protected override string InfoKey => "text_key_url_suppression_explanation";

    protected override string InfoPicture => "picture_valour";

    private KQ_StageData? CurrentStage => m_vCurrentSelectITEM.OrNone()?.GetDifficultyByStageData(m_eCurrentDifficulty);

    public void ResetSubjugatePrepare(Callback? onClose)
    {
        (m_vCloseDelegate, m_vCurrentSelectITEM, m_eCurrentDifficulty) = (onClose, null, KQ_Difficulty.easy);
        ResetITEMs();
        ResetStartButton();
        Write(KQ_SubjugatePrepareLabel.Contribute, "text_key_ui_reinforce_ready_information_01",
            KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.subjugate));
        m_vTalk.Begin();
        m_vHottimeCtrl.OrNone()?.ResetEvent(KQ_StageType.subjugate, false);
        OnItemSelect(m_vITEMs.FirstOrDefault());
        Screen?.Start(Account.DoAPI_GUILD_LOAD_TERRITORYINFO(new Callback(this, nameof(TerritoryOccupyGuildReponse)), 0));
    }

    public void TerritoryOccupyGuildReponse(KQ_GuildTerritoryMapData[] vOpen)
    {
        if (!Owner.Active)
            return;
        ResetTerritoryOwnedRewardLabel();
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Suppression);
        ExplainOnce(
            KQ_ExplanatinTYPE.Suppression, KQ_ResMGR.a_inst.a_CheckSuppressionExplanation, vRes =>
                vRes.a_CheckSuppressionExplanation = true);
    }

    public override void Redraw()
    {
        ResetStartButton();
        ResetDifficultySelect();
    }

    public void CloseSuppressionPrepare()
    {
        if (!CloseMessage())
            ExecDelegate(m_vCloseDelegate);
    }

    public void OnClick_SubjugateInfo() => OpenInfo();

    public void OnItemSelect(KQ_SubjugateMapItemCtrl? vMap)
    {
        if (!vMap.Exists() || vMap == m_vCurrentSelectITEM)
            return;
        m_vCurrentSelectITEM = vMap;
        m_vITEMs.ForEach(vOne => vOne.a_bSelect = vOne == vMap);
        ResetDifficultySelect();
        ResetTerritoryOwnedRewardLabel();
        SendConquestPlayer(vMap);
    }

    public void OnDifficultySelect(Button vButton)
    {
        m_eCurrentDifficulty = (KQ_Difficulty)Array.IndexOf(m_vDifficultyOpens, vButton);
        ResetDifficultySelect();
    }

    public void OnConquestPlayer(int iMapID, int iCount)
    {
        if (m_vCurrentSelectITEM.OrNone()?.GetDifficultyByStageData(KQ_Difficulty.easy)?.a_iID == iMapID)
            Write(KQ_SubjugatePrepareLabel.participant, m_strValueKEY, iCount);
    }

    public void ResetStartButton()
    {
        m_vStartState.ShowOnly(KQ_AccountCtrl.a_eSubjugateStatus == KQ_BattleStatusType.start ? 0 : 1);
        if (Screen?.GetBattleSchedule(KQ_BattleScheduleType.subjugate, out var dtStart, out _) == true)
            Write(KQ_SubjugatePrepareLabel.ButtonDisable, "text_key_ui_contents_move_plunder_time", Words.Clock(dtStart));
    }

    public void ResetBossMonsterAppear()
    {
        m_vITEMs.ForEach(vMap => vMap.ResetBossMonsterAppearMark());
        m_vAppearMarks.ShowOnly(
            m_vCurrentSelectITEM.OrNone()?.HasBoss == true ? (int)KQ_GameMGR.a_vSubjugateBossAppear.m_eDifficultyLevel : -1);
    }

    public void OnStartSubjugate()
    {
        if (CurrentStage is { } vStage && IsRequiredStageClear(vStage))
            StartOnce(
                vStage, Account.DoAPI_STAGE_START(vStage.a_iID, false, false, false, 0, 0, 0, 0, false, new(this, nameof(OnAPIComplete))));
    }

    public void OnAPIComplete() => m_vStageCtrl.LoadScene();

    private void Write(KQ_SubjugatePrepareLabel eLabel, string strKEY, object vValue) =>
        ResetFormatKEY(m_vLabels.At((int)eLabel), strKEY, vValue);

    private void ResetITEMs()
    {
        foreach (var (i, vRows) in StagesOf(KQ_StageType.subjugate).GroupBy(vRow => vRow.a_strNameKey).Index())
        {
            if (i == m_vITEMs.Count
                && Screen?.AddItem<KQ_SubjugateMapItemCtrl>(KQ_Constant.m_strSubjugateMapItem, m_vGrid.Owner) is { } vNew)
                m_vITEMs.Add(vNew);
            m_vITEMs.ElementAtOrDefault(i)?.ResetDATA([.. vRows], this);
        }

        m_vGrid.RepositionNow();
    }

    private void SendConquestPlayer(KQ_SubjugateMapItemCtrl vMap)
    {
        Write(KQ_SubjugatePrepareLabel.participant, m_strValueKEY, Words.None);
        if (vMap.GetDifficultyByStageData(KQ_Difficulty.easy) is { } vEasy)
            CheckSession(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_CONQUESTPLAYER_REQ(vEasy.a_iID);
    }

    private void ResetDifficultyButton(KQ_Difficulty eDifficulty)
    {
        var vRow = m_vCurrentSelectITEM!.GetDifficultyByStageData(eDifficulty);
        m_vDifficultyOpens[(int)eDifficulty].Chosen = eDifficulty == m_eCurrentDifficulty;
        m_vDifficultyLocks.At((int)eDifficulty).OrNone()?.SetActive(vRow == null || !IsOpen(vRow));
    }

    private void ResetDifficultySelect()
    {
        for (var i = 0; i < m_vDifficultyOpens.Length; i++)
            ResetDifficultyButton((KQ_Difficulty)i);
        ResetBossMonsterAppear();
        ResetContents();
    }

    /// <summary>A locked difficulty stays chosen and shows what it would bring.</summary>
    private void ResetContents()
    {
        if (CurrentStage is not { } vStage)
            return;
        ShowRatings(vStage);
        Write(KQ_SubjugatePrepareLabel.Magnification, FactorKey, KQ_FormulaData.GetSubjugateDiffcultyByRate(m_eCurrentDifficulty));
        Write(KQ_SubjugatePrepareLabel.Gold, "text_key_format_reward_gold", vStage.a_lGoldinfo);
        Write(KQ_SubjugatePrepareLabel.EXP, "text_key_format_reward_exp", vStage.a_lEXPinfo);
    }

    private void ResetTerritoryOwnedRewardLabel()
    {
        var vLands = KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA;
        foreach (var vRow in vLands)
            m_vITEMs.Find(vMap => vMap.a_strMapNameKey == vRow.a_strMapNameKEY)?.ResetTitleOccupy(vRow.a_vOccupyDATA);
        var vLand = vLands.Find(vRow => vRow.a_strMapNameKEY == m_vCurrentSelectITEM.OrNone()?.a_strMapNameKey);
        m_vTerritoryOccupyState.ShowOnly(vLand == null ? 0 : 1);
        Write(KQ_SubjugatePrepareLabel.OwnedRewardMin, "text_key_ui_owned_guild_reward_min", vLand?.a_iGoldMin ?? 0);
        Write(KQ_SubjugatePrepareLabel.OwnedRewardMax, "text_key_ui_owned_guild_reward_max", vLand?.a_iGoldMax ?? 0);
    }
}

/// <summary>One map of the trials, with its stage of each difficulty.</summary>
public class KQ_SubjugateMapItemCtrl : KQ_SimpleComp
{
    [Needed] public Button m_vButton = null!;
    [Needed] public Sprite m_vPicture = null!, m_vGuildFrame = null!, m_vGuildMark = null!;
    [Needed] public SceneObject m_vLockMark = null!, m_vAppearMark = null!;
    [Needed] public Label? m_vItemTITLE;

    private KQ_StageData[] m_vStageDATA = [];
    private KQ_SubjugatePrepareCtrl? m_vMenu;

    public string a_strMapNameKey { get; private set; } = "";

    [NotContent] public bool a_bSelect { set => m_vButton.Chosen = value; }

    public bool HasBoss => KQ_GameMGR.a_vSubjugateBossAppear is { m_btAction: 1 } vBoss && vBoss.m_strMapNameKey == a_strMapNameKey;

    public KQ_StageData? GetDifficultyByStageData(KQ_Difficulty eDifficulty) =>
        Array.Find(m_vStageDATA, vRow => vRow.a_eDifficulty == eDifficulty);

    public void ResetDATA(KQ_StageData[] vRows, KQ_SubjugatePrepareCtrl vMenu)
    {
        (m_vStageDATA, m_vMenu, a_strMapNameKey) = (vRows, vMenu, vRows[0].a_strNameKey ?? "");
        m_vPicture.SpriteName = vRows[0].a_strStageImageNameKey;
        m_vLockMark.SetActive(!DungeonMenu.IsOpen(vRows[0]));
        ResetTITLE(
            m_vLockMark.Active ? "text_key_ui_format_enter_val2" : m_strValueKEY, new LocalText(vRows[0].a_vRequired?.a_strNameKey));
    }

    public void ResetTitleOccupy(KQ_GuildTerritoryOccupyDATA? vHolder)
    {
        var bHeld = vHolder?.a_iGuildNo > 0;
        m_vGuildFrame.Owner.SetActive(bHeld);
        if (!bHeld)
        {
            ResetTITLE("text_key_ui_format_enter_val3", new LocalText("text_key_ui_guild_territory_no_occupy"));
            return;
        }

        ResetTITLE("text_key_ui_format_enter_val4", ColourTags.Quote(vHolder!.a_strGuildName));
        Screen?.ResetGuildSymbol(vHolder.a_iSymbol, m_vGuildMark, m_vGuildFrame);
    }

    public void ResetBossMonsterAppearMark() => m_vAppearMark.SetActive(HasBoss);

    public void OnClickStage() => m_vMenu.OrNone()?.OnItemSelect(this);

    private void ResetTITLE(string strKEY, object vStrSecondLine) =>
        ResetFormatKEY(m_vItemTITLE, strKEY, new LocalText(a_strMapNameKey), vStrSecondLine);
}
