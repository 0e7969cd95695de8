namespace Orvane.Game;

/// <summary>Menu of the tower. It lists the floors, and shows the rewards of the selected floor.</summary>
public class KQ_KayaPrepareCtrl : DungeonMenu
{
    /// <summary>Number of floors above and below the selected one that must be in view.</summary>
    private const int FloorsInViewAround = 2;

    // Indexes of the two rewards that a floor has.
    private const int FirstClear = 0;
    private const int EveryClear = 1;

    [Needed]
    public ListView m_vFloors = null!;

    [Needed]
    public Label? m_vFloorName,
        m_vStageClearCount,
        m_vStageTopClearFloor,
        m_vHaveItemCount;

    /// <summary>Shown if the hero has already received the reward for the first clear of the floor.</summary>
    [Needed]
    public SceneObject m_vCompleteIcon = null!;

    [Needed]
    public SceneObject m_vLockIcon = null!;

    [Needed]
    public PriceButton m_vInsertButton = null!;

    /// <summary>Indexed by <see cref="FirstClear"/> and <see cref="EveryClear"/>.</summary>
    public Sprite?[]? m_vRewardItemIcon;

    /// <summary>Indexed by <see cref="FirstClear"/> and <see cref="EveryClear"/>.</summary>
    public Label?[]? m_vRewardItemCount,
        m_vRewardItemName;

    /// <summary>All floors from the bottom up. Floor 1 is at index 0.</summary>
    private List<KQ_StageData> m_vStageList = [];

    private List<KQ_ShopData> m_vRewardData = [];

    /// <summary>Number of the selected floor, from 1.</summary>
    private int m_iCurrentLevel = 1;

    /// <summary>Index of the lowest floor that the hero has not cleared. The top floor if all are cleared.</summary>
    private int m_iCurrentClear;

    protected override string HelpUrlKey => "text_key_url_kaya_explanation";

    private int ClearedFloorCount => m_vStageList.TakeWhile(IsCleared).Count();

    private KQ_StageData? SelectedFloor => m_vStageList.ElementAtOrDefault(m_iCurrentLevel - 1);

    public void Init()
    {
        InitStage();
        AddStageItem();
        SelectNextFloor();
        ShowHelpOnFirstVisit(
            KQ_ExplanatinTYPE.Kaya,
            bSeen: KQ_ResMGR.a_inst.a_CheckKayaExplanation,
            markSeen: vSettings => vSettings.a_CheckKayaExplanation = true
        );
    }

    public override void Redraw() => UpdateStageInfo(m_iCurrentLevel);

    public void OnClickExit()
    {
        bool bMessageClosed = CloseMessage();
        if (!bMessageClosed && CurrentScreen is KQ_SquareUI vTown)
            vTown.KayaPrepareEnd();
    }

    public void OnClick_KayaInfo() => OpenHelpPage();

    public void OnClick_NextStageSort()
    {
        SelectNextFloor();
        FocusOrder.MoveFocusTo(m_vInsertButton.m_vButton.Owner);
    }

    /// <summary>Selects a floor and shows its details. Locked floors can be selected too, but not entered.</summary>
    public void UpdateStageInfo(int iFloor)
    {
        m_iCurrentLevel = iFloor;
        m_vFloors.Refresh();
        var vFloor = SelectedFloor;
        if (vFloor == null)
            return;

        bool bLocked = IsLocked(iFloor);
        ResetFormatKEY(m_vFloorName, "text_key_format_kaya_stage_level", iFloor);
        UpdateClearCount(vFloor);
        m_vLockIcon.SetActive(bLocked);
        StageLock.StyleStartButton(m_vInsertButton.m_vButton, bReady: !bLocked);
        ShowEntryPrice(m_vInsertButton, vFloor);
        ShowHeroAndStageRating(vFloor);

        // Despite its name, this only shows the rewards.
        PickRewardItem(iFloor);
    }

    public void OnClick_InsertDungeon()
    {
        var vFloor = SelectedFloor;
        if (vFloor == null)
            return;

        // A player without a key is told about the key first, which PayAndEnter does.
        if (IsLocked(m_iCurrentLevel) && Account.CanPay(vFloor))
            ShowMessage(Localization.Get("text_key_previous_stage_noclear"));
        else
            PayAndEnter(vFloor);
    }

    /// <summary>Selects the lowest floor that the hero has not cleared.</summary>
    private void SelectNextFloor()
    {
        UpdateStageInfo(m_iCurrentClear + 1);
        CalcuScroll();
    }

    private static bool IsCleared(KQ_StageData vFloor) =>
        Hero?.GetStageDB(vFloor.a_iID)?.a_eResult == KQ_StageResult.Perfect;

    private bool IsLocked(int iFloor) => iFloor > m_iCurrentClear + 1;

    private void InitStage()
    {
        m_vStageList = GetStages(KQ_StageType.kaya);
        m_vRewardData = GetShopEntries(KQ_ShopTabType.kaya);
        m_vNpcDialogue.Begin();
        CalcuFinalClearStage();
        UpdateTopClearFloor();
    }

    private void CalcuFinalClearStage() => m_iCurrentClear = Math.Min(ClearedFloorCount, m_vStageList.Count - 1);

    private void UpdateTopClearFloor() =>
        ResetFormatKEY(m_vStageTopClearFloor, "text_key_top_stage_clear", ClearedFloorCount);

    private void AddStageItem() =>
        m_vFloors.Show<KQ_KayaStageItemCtrl, KQ_StageData>(Enumerable.Reverse(m_vStageList), FillRow);

    private void UpdateClearCount(KQ_StageData vFloor)
    {
        int iClears = Hero?.GetStageDB(vFloor.a_iID)?.a_iSucceeded[(int)KQ_StageResult.Perfect] ?? 0;
        ResetFormatKEY(m_vStageClearCount, "text_key_stage_clear_count", iClears);
        m_vCompleteIcon.SetActive(iClears > 0);
    }

    /// <summary>
    /// Shows two rewards of a floor: one for the first clear, and one for every clear. Also shows how much the player
    /// already has of the second one.
    /// </summary>
    private void PickRewardItem(int iFloor)
    {
        UpdateReward(FirstClear, GetReward(iFloor, bFirstClear: true), fBonusPercent: 0);

        var vReward = GetReward(iFloor, bFirstClear: false);
        if (vReward == null)
            return;

        // Buffs only raise this reward. The type "count" includes all buffs, wherever they work.
        var vBuffs = Hero?.a_vBuffCMD;
        float fBonusPercent = vBuffs?.GetTotalBuffOptionRate(KQ_BuffOptionType.kaya_reward, KQ_StageType.count) ?? 0;
        UpdateReward(EveryClear, vReward, fBonusPercent);
        long lHeld = Account.GetResources(KQ_ResourceData.GetResourceType(vReward.a_eGoodsType));
        ResetFormatKEY(m_vHaveItemCount, "text_key_ui_have_potion_count", lHeld);
    }

    /// <summary>Scrolls the list so that the selected floor and its neighbours are in view.</summary>
    private void CalcuScroll()
    {
        ScrollToFloor(m_iCurrentLevel + FloorsInViewAround);
        ScrollToFloor(m_iCurrentLevel - FloorsInViewAround);
    }

    private void ScrollToFloor(int iFloor)
    {
        // The list begins with the top floor.
        int iRow = m_vStageList.Count - iFloor;
        int iLastRow = Math.Max(0, m_vStageList.Count - 1);
        m_vFloors.ScrollIntoView(Math.Clamp(iRow, 0, iLastRow));
    }

    private KQ_ShopData? GetReward(int iFloor, bool bFirstClear)
    {
        // The shop data of the tower has the floor as its difficulty, and rank 1 for the first clear.
        int iRank = bFirstClear ? 1 : 0;
        return m_vRewardData.FindLast(vEntry => vEntry.a_btDifficult == iFloor && vEntry.a_iRank == iRank);
    }

    /// <summary>Shows a floor with its reward in the list of floors.</summary>
    private void FillRow(KQ_KayaStageItemCtrl vRow, KQ_StageData vFloor)
    {
        int iFloor = vFloor.a_iMission;
        bool bCleared = IsCleared(vFloor);
        vRow.UpdateInfo(this, vFloor, bLocked: IsLocked(iFloor), bCleared);
        vRow.UpdateButtonActive(iFloor == m_iCurrentLevel);
        var vReward = GetRewardInList(iFloor, bCleared);
        vRow.UpdateRewardIcon(vReward != null, vReward?.a_strIcon);
    }

    /// <summary>
    /// Returns the reward that the list shows for a floor. Until the floor is cleared, this is the reward for the first
    /// clear, unless that is odin.
    /// </summary>
    private KQ_ShopData? GetRewardInList(int iFloor, bool bCleared)
    {
        var vFirstReward = GetReward(iFloor, bFirstClear: true);
        bool bIsOdin = vFirstReward?.a_strIcon == "icon_odin";
        return bCleared || bIsOdin ? GetReward(iFloor, bFirstClear: false) : vFirstReward;
    }

    /// <summary>Shows icon, name and count of a reward. A bonus stands beside the count, such as "100 (+20)".</summary>
    /// <param name="iIndex"><see cref="FirstClear"/> or <see cref="EveryClear"/>.</param>
    private void UpdateReward(int iIndex, KQ_ShopData? vReward, float fBonusPercent)
    {
        if (vReward == null)
            return;

        m_vRewardItemIcon.At(iIndex)?.SpriteName = vReward.a_strIcon;
        ResetFormatKEY(m_vRewardItemName.At(iIndex), vReward.a_strName);

        var vCountLabel = m_vRewardItemCount.At(iIndex);
        long lBonus = (long)(vReward.a_iCount * fBonusPercent / 100);
        if (fBonusPercent > 0)
            ResetWealthAdded(vCountLabel, vReward.a_iCount, lBonus);
        else
            ResetWealth(vCountLabel, vReward.a_iCount);
    }
}

/// <summary>Row of the tower menu that shows one floor.</summary>
public class KQ_KayaStageItemCtrl : KQ_SimpleComp
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Label m_vStageLevel = null!;

    [Needed]
    public Sprite m_vRewardSprite = null!;

    [Needed]
    public SceneObject m_vLock = null!,
        m_vCleared = null!,
        m_vBossMark = null!,
        m_vSelectArrow = null!;

    private KQ_KayaPrepareCtrl? m_vMenu;

    /// <summary>Number of the floor, from 1.</summary>
    public int a_iSelectStageLevel { get; private set; }

    public void UpdateInfo(KQ_KayaPrepareCtrl vMenu, KQ_StageData vFloor, bool bLocked, bool bCleared)
    {
        m_vMenu = vMenu;
        a_iSelectStageLevel = vFloor.a_iMission;
        ResetFormatKEY(m_vStageLevel, "text_key_format_kaya_stage_level", a_iSelectStageLevel);
        m_vStageLevel.Colour = Theme.Colours[bLocked ? "text3" : "text1"];
        m_vLock.SetActive(bLocked);
        m_vCleared.SetActive(bCleared);

        bool bHasBoss = vFloor.a_vBossID.Exists(iBossID => iBossID != 0);
        m_vBossMark.SetActive(bHasBoss);
    }

    public void UpdateRewardIcon(bool bShown, string? strIcon)
    {
        m_vRewardSprite.Owner.SetActive(bShown);
        m_vRewardSprite.SpriteName = strIcon;
    }

    public void UpdateButtonActive(bool bSelected)
    {
        m_vButton.Chosen = bSelected;
        m_vSelectArrow.SetActive(bSelected);
    }

    public void OnClickStage() => m_vMenu.OrNull()?.UpdateStageInfo(a_iSelectStageLevel);
}
