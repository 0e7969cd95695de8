namespace Orvane.Game;

/// <summary>The menu of the tower: its floors from the top down, and what the chosen one gives.</summary>
public class KQ_KayaPrepareCtrl : DungeonMenu
{
    private const int FloorsAround = 2;

    [Needed] public ListView m_vFloors = null!;
    [Needed] public Label? m_vFloorName, m_vStageClearCount, m_vStageTopClearFloor, m_vHaveItemCount;
    /// <summary>Marks the reward of the first clear as had.</summary>
    [Needed] public SceneObject m_vCompleteIcon = null!;
    [Needed] public SceneObject m_vLockIcon = null!;
    [Needed] public PriceButton m_vInsertButton = null!;
    /// <summary>The reward of the first clear, and that of every clear.</summary>
    public Sprite?[]? m_vRewardItemIcon;
    /// <summary>As the icons.</summary>
    public Label?[]? m_vRewardItemCount, m_vRewardItemName;

    private List<KQ_StageData> m_vStageList = [];
    private List<KQ_ShopData> m_vRewardData = [];
    private int m_iCurrentLevel = 1;
    // The place of the first floor that is not cleared, or of the last.
    private int m_iCurrentClear;

    protected override string InfoKey => "text_key_url_kaya_explanation";

    protected override string InfoPicture => "picture_tower";

    private int ClearedFloors => m_vStageList.TakeWhile(IsCleared).Count();

    private KQ_StageData? CurrentStage => m_vStageList.ElementAtOrDefault(m_iCurrentLevel - 1);

    public void Init()
    {
        InitStage();
        AddStageItem();
        ShowNext();
        ExplainOnce(KQ_ExplanatinTYPE.Kaya, KQ_ResMGR.a_inst.a_CheckKayaExplanation, vRes => vRes.a_CheckKayaExplanation = true);
    }

    public override void Redraw() => UpdateStageInfo(m_iCurrentLevel);

    public void OnClickExit()
    {
        if (!CloseMessage())
            (Screen as KQ_SquareUI)?.KayaPrepareEnd();
    }

    public void OnClick_KayaInfo() => OpenInfo();

    public void OnClick_NextStageSort()
    {
        ShowNext();
        FocusTurn.Follow(m_vInsertButton.m_vButton.Owner);
    }

    /// <summary>A locked floor can be looked at; only entering it is refused.</summary>
    public void UpdateStageInfo(int iFloor)
    {
        m_iCurrentLevel = iFloor;
        m_vFloors.Refresh();
        if (CurrentStage is not { } vFloor)
            return;
        ResetFormatKEY(m_vFloorName, "text_key_format_kaya_stage_level", iFloor);
        UpdateClearCount(vFloor);
        m_vLockIcon.SetActive(IsLocked(iFloor));
        StageLock.Dress(m_vInsertButton.m_vButton, bOpen: !IsLocked(iFloor));
        ShowPrice(m_vInsertButton, vFloor);
        ShowRatings(vFloor);
        PickRewardItem(iFloor);
    }

    public void OnClick_InsertDungeon()
    {
        if (CurrentStage is not { } vFloor)
            return;

        if (IsLocked(m_iCurrentLevel) && Account.CanPay(vFloor))
            Tell(Localization.Get("text_key_previous_stage_noclear"));
        else
            Enter(vFloor);
    }

    private void ShowNext()
    {
        UpdateStageInfo(m_iCurrentClear + 1);
        CalcuScroll();
    }

    private static bool IsCleared(KQ_StageData vFloor) => Hero?.GetStageDB(vFloor.a_iID)?.a_eResult == KQ_StageResult.Perfect;

    private bool IsLocked(int iFloor) => iFloor > m_iCurrentClear + 1;

    private void InitStage()
    {
        (m_vStageList, m_vRewardData) = (StagesOf(KQ_StageType.kaya), OffersOf(KQ_ShopTabType.kaya));
        m_vTalk.Begin();
        CalcuFinalClearStage();
        UpdateTopClearFloor();
    }

    private void CalcuFinalClearStage() => m_iCurrentClear = Math.Min(ClearedFloors, m_vStageList.Count - 1);

    private void UpdateTopClearFloor() => ResetFormatKEY(m_vStageTopClearFloor, "text_key_top_stage_clear", ClearedFloors);

    private void AddStageItem() =>
        m_vFloors.Show(Enumerable.Reverse(m_vStageList), (KQ_KayaStageItemCtrl vRow, KQ_StageData vFloor) => Fill(vRow, vFloor));

    private void UpdateClearCount(KQ_StageData vFloor)
    {
        var iClears = Hero?.GetStageDB(vFloor.a_iID)?.a_iSucceeded[(int)KQ_StageResult.Perfect] ?? 0;
        ResetFormatKEY(m_vStageClearCount, "text_key_stage_clear_count", iClears);
        m_vCompleteIcon.SetActive(iClears > 0);
    }

    private void PickRewardItem(int iFloor)
    {
        UpdateReward(0, RewardOf(iFloor, bFirstClear: true), 0);
        if (RewardOf(iFloor, bFirstClear: false) is not { } vEveryTime)
            return;
        UpdateReward(1, vEveryTime, Hero?.a_vBuffCMD.GetTotalBuffOptionRate(KQ_BuffOptionType.kaya_reward, KQ_StageType.count) ?? 0);
        var lHeld = Account.GetResources(KQ_ResourceData.GetResourceType(vEveryTime.a_eGoodsType));
        ResetFormatKEY(m_vHaveItemCount, "text_key_ui_have_potion_count", lHeld);
    }

    private void CalcuScroll()
    {
        Reveal(m_iCurrentLevel + FloorsAround);
        Reveal(m_iCurrentLevel - FloorsAround);
    }

    private void Reveal(int iFloor) => m_vFloors.Reveal(Math.Clamp(m_vStageList.Count - iFloor, 0, Math.Max(0, m_vStageList.Count - 1)));

    private KQ_ShopData? RewardOf(int iFloor, bool bFirstClear) =>
        m_vRewardData.FindLast(vEntry => vEntry.a_btDifficult == iFloor && vEntry.a_iRank == (bFirstClear ? 1 : 0));

    private void Fill(KQ_KayaStageItemCtrl vRow, KQ_StageData vFloor)
    {
        var (iFloor, bCleared) = (vFloor.a_iMission, IsCleared(vFloor));
        var vFirst = RewardOf(iFloor, bFirstClear: true);
        var vShown = bCleared || vFirst?.a_strIcon == "icon_odin" ? RewardOf(iFloor, bFirstClear: false) : vFirst;
        vRow.UpdateInfo(this, vFloor, bLocked: IsLocked(iFloor), bCleared);
        vRow.UpdateRewardIcon(vShown != null, vShown?.a_strIcon);
        vRow.UpdateButtonActive(iFloor == m_iCurrentLevel);
    }

    private void UpdateReward(int iPlace, KQ_ShopData? vReward, float fBonusRate)
    {
        if (vReward == null)
            return;
        m_vRewardItemIcon.At(iPlace).OrNone()?.SpriteName = vReward.a_strIcon;
        ResetFormatKEY(m_vRewardItemName.At(iPlace), vReward.a_strName);
        if (fBonusRate > 0)
            ResetWealthAdded(m_vRewardItemCount.At(iPlace), vReward.a_iCount, (long)(vReward.a_iCount * fBonusRate / 100));
        else
            ResetWealth(m_vRewardItemCount.At(iPlace), vReward.a_iCount);
    }
}

/// <summary>One floor in the list.</summary>
public class KQ_KayaStageItemCtrl : KQ_SimpleComp
{
    [Needed] public Button m_vButton = null!;
    [Needed] public Label m_vStageLevel = null!;
    [Needed] public Sprite m_vRewardSprite = null!;
    [Needed] public SceneObject m_vLock = null!, m_vCleared = null!, m_vBossMark = null!, m_vSelectArrow = null!;

    private KQ_KayaPrepareCtrl? m_vMenu;

    public int a_iSelectStageLevel { get; private set; }

    public void UpdateInfo(KQ_KayaPrepareCtrl vMenu, KQ_StageData vFloor, bool bLocked, bool bCleared)
    {
        (m_vMenu, a_iSelectStageLevel) = (vMenu, vFloor.a_iMission);
        ResetFormatKEY(m_vStageLevel, "text_key_format_kaya_stage_level", a_iSelectStageLevel);
        m_vStageLevel.Colour = Theme.Colours[bLocked ? "text3" : "text1"];
        m_vLock.SetActive(bLocked);
        m_vCleared.SetActive(bCleared);
        m_vBossMark.SetActive(vFloor.a_vBossID.Exists(iID => iID != 0));
    }

    public void UpdateRewardIcon(bool bShown, string? strIcon)
    {
        m_vRewardSprite.Owner.SetActive(bShown);
        m_vRewardSprite.SpriteName = strIcon;
    }

    public void UpdateButtonActive(bool bChosen)
    {
        m_vButton.Chosen = bChosen;
        m_vSelectArrow.SetActive(bChosen);
    }

    public void OnClickStage() => m_vMenu.OrNone()?.UpdateStageInfo(a_iSelectStageLevel);
}
