namespace Orvane.Game;

/// <summary>The menu of the party raid: a difficulty, a reward card and two companions.</summary>
public class KQ_RaidPrepareCtrl : DungeonMenu
{
    /// <summary>By difficulty.</summary>
    public KQ_RaidDifficultyItemCtrl[] m_vDifficulties = [];

    /// <summary>By difficulty: the bosses' figures, of which one is shown.</summary>
    public SceneObject?[]? m_vBosses;

    /// <summary>By <see cref="KQ_RaidRewardKindType"/>.</summary>
    public KQ_RaidRewardSlotCtrl[] m_vCards = [];

    /// <summary>Shown until a card is chosen.</summary>
    [Needed]
    public SceneObject m_vAskReward = null!;

    /// <summary>By <see cref="KQ_RaidSlotInfo"/>.</summary>
    public KQ_RaidInviteSlotCtrl[] m_vSLOTs = [];

    [Needed]
    public KQ_RaidInviteFriendCtrl m_vFriendListCTRL = null!;

    [Needed]
    public PriceButton m_vStartButton = null!;

    private KQ_RaidInviteSlotCtrl? m_vSelectSLOT;
    private KQ_RaidRewardSlotCtrl? m_vSelectReward;

    /// <summary>Of the second and the third slot.</summary>
    public KQ_RaidAlong?[] a_vAlongFriends { get; } = new KQ_RaidAlong?[2];

    public KQ_RaidDifficultyItemCtrl? a_vDifficultyItemCTRL { get; private set; }

    protected override string HelpUrlKey => "text_key_url_raid_explanation";

    protected override string HelpPicture => "picture_ember";

    public void ResetScreen(Callback? onClose)
    {
        var vLast = KQ_AccountMGR.a_inst.a_vRaidConfig;
        (m_vCloseFunc, m_vSelectSLOT) = (onClose, null);
        m_vFriendListCTRL.Owner.SetActive(false);
        foreach (var (vEntry, vStage) in m_vDifficulties.Zip(GetStages(KQ_StageType.raid)))
            vEntry.ResetITEM((KQ_RaidStageDifficulty)vStage.a_iMission, vStage, SelectDifficultyResponse);
        InitSLOT(KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Raid] ? null : vLast);
        InitRewards(vLast);
        m_vNpcDialogue.Begin();
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Raid);
        SelectDifficultyResponse(
            IsTutorialRunning || vLast == null ? KQ_RaidStageDifficulty.very_easy : vLast.a_eDifficulty
        );
        ShowHelpOnFirstVisit(KQ_ExplanatinTYPE.Raid, KQ_ResMGR.a_inst.a_CheckRaidExplanation, vRes =>
            vRes.a_CheckRaidExplanation = true
        );
    }

    public override void Redraw()
    {
        if (a_vDifficultyItemCTRL.OrNull() is { } vChosen)
            SelectDifficultyResponse(vChosen.difficulty);
    }

    public void DoCloseRaidPrepare() => Close();

    public void OnClick_RaidInfo() => OpenHelpPage();

    public void SelectDifficultyResponse(KQ_RaidStageDifficulty eDifficulty)
    {
        Array.ForEach(m_vDifficulties, vEntry => vEntry.UpdateSelectITEM(eDifficulty));
        if (Array.Find(m_vDifficulties, vEntry => vEntry.difficulty == eDifficulty) is not { } vChosen)
            return;
        a_vDifficultyItemCTRL = vChosen;
        m_vBosses.ShowOnly((int)eDifficulty);
        ShowRatings(vChosen.a_vStageDATA);
        Array.ForEach(m_vSLOTs, vSlot => vSlot.CalcSLOTSTATE(vChosen.a_vStageDATA));
        Array.ForEach(m_vCards, vCard => vCard.ResetRewardINFO(eDifficulty));
        ShowPrice();
    }

    public void SelectRewardResponse(KQ_RaidRewardKindType eKind)
    {
        m_vSelectReward = m_vCards.Where(vCard => vCard.DoSelectReward(eKind)).ToList().FirstOrDefault();
        m_vAskReward.SetActive(!m_vSelectReward.Exists());
        ShowPrice();
    }

    /// <summary>The tutorial skips the list, and fills the slot with a helper.</summary>
    public void DoPopupFriendList(KQ_RaidInviteSlotCtrl vSlot)
    {
        m_vSelectSLOT = vSlot;
        if (IsTutorialRunning)
        {
            SettingBotInfo(KQ_RaidAlong.Helper(KQ_RaidInviteFriendCtrl.OtherClasses.ElementAt((int)vSlot.eINDEX - 1)));
            return;
        }

        m_vFriendListCTRL.Owner.SetActive(true);
        m_vFriendListCTRL.ResetFriendList();
    }

    public void SettingBotInfo(KQ_RaidAlong? vAlong)
    {
        if (m_vSelectSLOT.Exists())
            ResetBotInfo(vAlong, m_vSelectSLOT.eINDEX);
        m_vSelectSLOT = null;
    }

    public void ResetBotInfo(KQ_RaidAlong? vAlong, KQ_RaidSlotInfo eSlot)
    {
        if (vAlong?.CreateDB() is not { } vRecord)
            return;
        a_vAlongFriends[Math.Max(0, (int)eSlot - 1)] = vAlong;
        m_vSLOTs[(int)eSlot].ResetSLOT(vRecord, vAlong.a_strNickName, a_vDifficultyItemCTRL.OrNull()?.a_vStageDATA);
        m_vFriendListCTRL.Owner.SetActive(false);
    }

    public void TryStartRaid()
    {
        if (a_vDifficultyItemCTRL.OrNull()?.a_vStageDATA is not { } vStage || !IsRequiredStageClear(vStage))
            return;
        if (!m_vSelectReward.Exists())
            Ask("text_key_ui_warning_item_raid", m_vCards[0]);
        else if (Array.Find(m_vSLOTs, vSlot => vSlot.IsEmpty) is { } vEmpty)
            Ask("text_key_ui_warning_insert_raid", vEmpty);
        else
            PayAndEnter(vStage, m_vSelectReward.a_iGambleGroupID, nameof(OnStartRaid));

        // Where the player gives what is missing he finds the focus frame.
        void Ask(string strKEY, Component vMissing)
        {
            FocusOrder.MoveFocusTo(vMissing.Owner);
            ShowMessage(Localization.Get(strKEY));
        }
    }

    public void OnStartRaid()
    {
        SaveRaidFriendInfo().CreateBots(a_vDifficultyItemCTRL!.a_vStageDATA!);
        m_vStageCtrl.LoadScene();
    }

    private void ShowPrice()
    {
        if (a_vDifficultyItemCTRL.OrNull()?.a_vStageDATA is { } vStage)
            ShowEntryPrice(m_vStartButton, vStage);
    }

    private KQ_RaidConfig SaveRaidFriendInfo()
    {
        var vConfig = KQ_AccountMGR.a_inst.a_vRaidConfig ??= new();
        vConfig.ResetConfig(
            m_vSelectReward!.a_eRewardType,
            m_vSelectReward.a_iGambleGroupID,
            a_vDifficultyItemCTRL!.difficulty,
            a_vAlongFriends
        );
        return vConfig;
    }

    private void InitRewards(KQ_RaidConfig? vLast)
    {
        var vOffers = GetShopEntries(KQ_ShopTabType.raid).ToLookup(vOffer => KQ_RaidConfig.KindOf(vOffer.a_iID));
        foreach (var (i, vCard) in m_vCards.Index())
            vCard.InitRaidReward((KQ_RaidRewardKindType)i, SelectRewardResponse, vOffers[(KQ_RaidRewardKindType)i]);
        SelectRewardResponse(vLast?.a_eRewardSelect ?? KQ_RaidRewardKindType.count);
    }

    private void InitSLOT(KQ_RaidConfig? vLast)
    {
        for (var i = 0; i < a_vAlongFriends.Length; i++)
            a_vAlongFriends[i] = vLast?.a_vALONGs.ElementAtOrDefault(i);
        Array.ForEach(m_vSLOTs, CalcSlot);
    }

    private void CalcSlot(KQ_RaidInviteSlotCtrl vSlot)
    {
        if (vSlot.eINDEX == KQ_RaidSlotInfo.slot1)
        {
            vSlot.ResetSLOT(Hero, Account.a_strNickName, null);
        }
        else
        {
            var vAlong = a_vAlongFriends[(int)vSlot.eINDEX - 1];
            vSlot.ResetSLOT(vAlong?.CreateDB(), vAlong?.a_strNickName ?? "", null);
        }
    }
}
