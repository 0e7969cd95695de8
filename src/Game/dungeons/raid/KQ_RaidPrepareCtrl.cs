namespace Orvane.Game;

/// <summary>Menu of the party raid. The player chooses a difficulty, a reward card and two companions.</summary>
public class KQ_RaidPrepareCtrl : DungeonMenu
{
    /// <summary>Entries by <see cref="KQ_RaidStageDifficulty"/>.</summary>
    public KQ_RaidDifficultyItemCtrl[] m_vDifficulties = [];

    /// <summary>Figures of the bosses by <see cref="KQ_RaidStageDifficulty"/>. One of them is shown.</summary>
    public SceneObject?[]? m_vBosses;

    /// <summary>Reward cards by <see cref="KQ_RaidRewardKindType"/>.</summary>
    public KQ_RaidRewardSlotCtrl[] m_vCards = [];

    /// <summary>Asks for a reward card. Shown until one is selected.</summary>
    [Needed]
    public SceneObject m_vAskReward = null!;

    /// <summary>Party slots by <see cref="KQ_RaidSlotInfo"/>. The first is the player's own.</summary>
    public KQ_RaidInviteSlotCtrl[] m_vSLOTs = [];

    [Needed]
    public KQ_RaidInviteFriendCtrl m_vFriendListCTRL = null!;

    [Needed]
    public PriceButton m_vStartButton = null!;

    /// <summary>The slot for which the player is choosing a companion.</summary>
    private KQ_RaidInviteSlotCtrl? m_vSelectSLOT;
    private KQ_RaidRewardSlotCtrl? m_vSelectReward;

    /// <summary>The companions in the second and third party slot. Null if the slot is free.</summary>
    public KQ_RaidAlong?[] a_vAlongFriends { get; } = new KQ_RaidAlong?[2];

    public KQ_RaidDifficultyItemCtrl? a_vDifficultyItemCTRL { get; private set; }

    protected override string HelpUrlKey => "text_key_url_raid_explanation";

    /// <summary>
    /// Shows the menu with the player's last choices. A tutorial starts with an empty party and the lowest difficulty.
    /// </summary>
    public void ResetScreen(Callback? onClose)
    {
        var vLastChoice = KQ_AccountMGR.a_inst.a_vRaidConfig;
        m_vCloseFunc = onClose;
        m_vSelectSLOT = null;
        m_vFriendListCTRL.Owner.SetActive(false);
        foreach (var (vEntry, vStage) in m_vDifficulties.Zip(GetStages(KQ_StageType.raid)))
            vEntry.ResetITEM((KQ_RaidStageDifficulty)vStage.a_iMission, vStage, SelectDifficultyResponse);

        // The tutorial may start below. The player then fills the party, so it begins empty.
        bool bTutorialMayStart = KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Raid];
        InitSLOT(bTutorialMayStart ? null : vLastChoice);
        InitRewards(vLastChoice);
        m_vNpcDialogue.Begin();

        // This starts the tutorial, but only if the hero has come far enough for it.
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.Raid);
        var eLastDifficulty = IsTutorialRunning ? null : vLastChoice?.a_eDifficulty;
        SelectDifficultyResponse(eLastDifficulty ?? KQ_RaidStageDifficulty.very_easy);
        ShowHelpOnFirstVisit(
            KQ_ExplanatinTYPE.Raid,
            bSeen: KQ_ResMGR.a_inst.a_CheckRaidExplanation,
            markSeen: vSettings => vSettings.a_CheckRaidExplanation = true
        );
    }

    public override void Redraw()
    {
        var vSelected = a_vDifficultyItemCTRL.OrNull();
        if (vSelected != null)
            SelectDifficultyResponse(vSelected.difficulty);
    }

    public void DoCloseRaidPrepare() => Close();

    public void OnClick_RaidInfo() => OpenHelpPage();

    /// <summary>
    /// Selects a difficulty and shows its boss, rewards and price. Each party slot shows the rating of its
    /// hero at this difficulty.
    /// </summary>
    public void SelectDifficultyResponse(KQ_RaidStageDifficulty eDifficulty)
    {
        Array.ForEach(m_vDifficulties, vEntry => vEntry.UpdateSelectITEM(eDifficulty));
        var vSelected = Array.Find(m_vDifficulties, vEntry => vEntry.difficulty == eDifficulty);
        if (vSelected == null)
            return;

        a_vDifficultyItemCTRL = vSelected;
        m_vBosses.ShowOnly((int)eDifficulty);
        ShowHeroAndStageRating(vSelected.a_vStageDATA);
        Array.ForEach(m_vSLOTs, vSlot => vSlot.CalcSLOTSTATE(vSelected.a_vStageDATA));
        Array.ForEach(m_vCards, vCard => vCard.ResetRewardINFO(eDifficulty));
        UpdateStartButton();
    }

    /// <summary>Selects the reward card of a kind of gear. The kind "count" selects none.</summary>
    public void SelectRewardResponse(KQ_RaidRewardKindType eKind)
    {
        // Each card highlights itself if it is selected, and returns whether it is.
        KQ_RaidRewardSlotCtrl? vSelected = null;
        foreach (var vCard in m_vCards)
        {
            if (vCard.DoSelectReward(eKind))
                vSelected = vCard;
        }

        bool bIsFirstChoice = vSelected != null && !m_vSelectReward.Exists();
        m_vSelectReward = vSelected;
        m_vAskReward.SetActive(vSelected == null);
        UpdateStartButton();

        // The keyboard focus goes on to what the player has to do next.
        if (bIsFirstChoice)
            FocusOrder.MoveFocusTo(FindEmptySlot()?.Owner ?? m_vStartButton.m_vButton.Owner);
    }

    /// <summary>
    /// Opens the list of companions for a party slot. In the tutorial, a helper joins at once without the list.
    /// </summary>
    public void DoPopupFriendList(KQ_RaidInviteSlotCtrl vSlot)
    {
        m_vSelectSLOT = vSlot;
        if (IsTutorialRunning)
        {
            // Slot 0 belongs to the player's own hero. Each other slot gets one of the other two classes.
            var eHelperClass = KQ_RaidInviteFriendCtrl.OtherClasses.ElementAt((int)vSlot.eINDEX - 1);
            SettingBotInfo(KQ_RaidAlong.Helper(eHelperClass));
            return;
        }

        m_vFriendListCTRL.Owner.SetActive(true);
        m_vFriendListCTRL.ResetFriendList();
    }

    /// <summary>Puts a companion into the slot for which the player has opened the list.</summary>
    public void SettingBotInfo(KQ_RaidAlong? vAlong)
    {
        if (m_vSelectSLOT.Exists())
            ResetBotInfo(vAlong, m_vSelectSLOT.eINDEX);

        m_vSelectSLOT = null;
    }

    /// <summary>Puts a companion into a party slot and closes the list.</summary>
    public void ResetBotInfo(KQ_RaidAlong? vAlong, KQ_RaidSlotInfo eSlot)
    {
        var vRecord = vAlong?.CreateDB();
        if (vAlong == null || vRecord == null)
            return;

        a_vAlongFriends[Math.Max(0, (int)eSlot - 1)] = vAlong;
        m_vSLOTs[(int)eSlot].ResetSLOT(vRecord, vAlong.ShownName, a_vDifficultyItemCTRL.OrNull()?.a_vStageDATA);
        m_vFriendListCTRL.Owner.SetActive(false);
        UpdateStartButton();
    }

    /// <summary>Starts the raid, or says what the player still has to choose.</summary>
    public void TryStartRaid()
    {
        var vStage = a_vDifficultyItemCTRL.OrNull()?.a_vStageDATA;
        if (vStage == null || !IsRequiredStageClear(vStage))
            return;

        if (!m_vSelectReward.Exists())
        {
            AskForChoice("text_key_ui_warning_item_raid", m_vCards[0]);
            return;
        }

        var vEmptySlot = FindEmptySlot();
        if (vEmptySlot != null)
        {
            AskForChoice("text_key_ui_warning_insert_raid", vEmptySlot);
            return;
        }

        PayAndEnter(vStage, m_vSelectReward.a_iGambleGroupID, nameof(OnStartRaid));
    }

    private KQ_RaidInviteSlotCtrl? FindEmptySlot() => Array.Find(m_vSLOTs, vSlot => vSlot.IsEmpty);

    /// <summary>Asks for a missing choice, and moves the keyboard focus to where the player makes it.</summary>
    private void AskForChoice(string strKEY, Component vMissing)
    {
        FocusOrder.MoveFocusTo(vMissing.Owner);
        ShowMessage(Localization.Get(strKEY));
    }

    /// <summary>Loads the stage with the companions, when the raid has been paid.</summary>
    public void OnStartRaid()
    {
        SaveRaidFriendInfo().CreateBots(a_vDifficultyItemCTRL!.a_vStageDATA!);
        m_vStageCtrl.LoadScene();
    }

    /// <summary>Shows the price, and whether the raid could start with the player's choices.</summary>
    private void UpdateStartButton()
    {
        var vStage = a_vDifficultyItemCTRL.OrNull()?.a_vStageDATA;
        if (vStage == null)
            return;

        bool isReady = IsUnlocked(vStage) && m_vSelectReward.Exists() && FindEmptySlot() == null;
        StageLock.StyleStartButton(m_vStartButton.m_vButton, isReady);
        ShowEntryPrice(m_vStartButton, vStage);
    }

    /// <summary>Remembers the player's choices for the next raid, and returns them.</summary>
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

    /// <summary>Fills the reward cards from the shop, and selects the one that the player chose last.</summary>
    private void InitRewards(KQ_RaidConfig? vLastChoice)
    {
        var vEntriesByKind = GetShopEntries(KQ_ShopTabType.raid).ToLookup(vEntry => KQ_RaidConfig.KindOf(vEntry.a_iID));
        foreach (var (i, vCard) in m_vCards.Index())
        {
            var eKind = (KQ_RaidRewardKindType)i;
            vCard.InitRaidReward(eKind, SelectRewardResponse, vEntriesByKind[eKind]);
        }

        SelectRewardResponse(vLastChoice?.a_eRewardSelect ?? KQ_RaidRewardKindType.count);
    }

    /// <summary>Fills the party slots with the companions that the player chose last.</summary>
    private void InitSLOT(KQ_RaidConfig? vLastChoice)
    {
        for (int i = 0; i < a_vAlongFriends.Length; i++)
            a_vAlongFriends[i] = vLastChoice?.a_vALONGs.ElementAtOrDefault(i);

        Array.ForEach(m_vSLOTs, CalcSlot);
    }

    /// <summary>Shows the player's hero in the first party slot, and the companions in the others.</summary>
    private void CalcSlot(KQ_RaidInviteSlotCtrl vSlot)
    {
        if (vSlot.eINDEX == KQ_RaidSlotInfo.slot1)
        {
            vSlot.ResetSLOT(Hero, ColourTags.Escape(Account.a_strNickName), vStage: null);
        }
        else
        {
            var vAlong = a_vAlongFriends[(int)vSlot.eINDEX - 1];
            vSlot.ResetSLOT(vAlong?.CreateDB(), vAlong?.ShownName ?? "", vStage: null);
        }
    }
}
