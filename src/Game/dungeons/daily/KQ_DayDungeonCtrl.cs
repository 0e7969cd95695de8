namespace Orvane.Game;

/// <summary>
/// Menu of the daily dungeon. The player chooses an element, a difficulty and a reward multiplier. Today's element
/// costs a dungeon key, and everything else costs odin.
/// </summary>
public class KQ_DayDungeonCtrl : DungeonMenu
{
    private const int StageUnlockingNormal = 21200;
    private const int StageUnlockingHard = 41200;

    /// <summary>Indexed by <see cref="KQ_ElementType"/>.</summary>
    private static readonly IReadOnlyList<string> BossIcons =
    [
        "mission_icon_9-5",
        "mission_icon_9-6",
        "mission_icon_9-2",
        "mission_icon_9-3",
        "mission_icon_9-4",
    ];

    /// <summary>Indexed by <see cref="KQ_ElementType"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> BossNameKeys =
    [
        "text_key_stage_fire_king",
        "text_key_stage_ice_king",
        "text_key_stage_thunder_king",
        "text_key_stage_poison_king",
        "text_key_stage_dark_king",
    ];

    /// <summary>Text keys of what the NPC says about each boss, line by line.</summary>
    [TextKey]
    public string[] m_strFireBossExplainKEYs = [],
        m_strIceBossExplainKEYs = [],
        m_strThunderBossExplainKEYs = [],
        m_strPoisonBossExplainKEYs = [],
        m_strDarkBossExplainKEYs = [];

    /// <summary>Figures of the bosses, indexed by <see cref="KQ_ElementType"/>. One is shown at a time.</summary>
    public SceneObject?[]? m_vBossFigures;

    /// <summary>Indexed by <see cref="KQ_Difficulty"/>.</summary>
    public Button[] m_vDifficultyButtons = [];

    /// <summary>Lock icons on the difficulty buttons, indexed by <see cref="KQ_Difficulty"/>.</summary>
    public SceneObject?[]? m_vDifficultyLocks;

    /// <summary>Shown while the selected difficulty is locked.</summary>
    [Needed]
    public SceneObject m_vLock = null!;

    /// <summary>Says which stage unlocks the selected difficulty.</summary>
    [Needed]
    public Label m_vLockText = null!;

    [Needed]
    public Button m_vStartButton = null!;

    /// <summary>Protects the start button while a run costs odin.</summary>
    [Needed]
    public MisclickGuard m_vOdinGuard = null!;

    /// <summary>Prices in the list of elements, indexed by <see cref="KQ_ElementType"/>.</summary>
    public Label?[]? m_vElementOdinCount;

    /// <summary>Icons and marks in the list of elements, indexed by <see cref="KQ_ElementType"/>.</summary>
    public SceneObject?[]? m_vElementOdinSprite,
        m_vElementKeySprite,
        m_vElementTodayMark;

    /// <summary>Prices of the reward multipliers: [0] for X1, [1] for X2 and so on.</summary>
    public Label?[]? m_vRateOdinCount;

    /// <summary>Indexed by <see cref="KQ_GameObj"/>.</summary>
    public SceneObject?[]? m_vGameObj;

    /// <summary>Indexed by <see cref="KQ_Label"/>.</summary>
    public Label?[]? m_vLabel;

    /// <summary>Indexed by <see cref="KQ_Sprite"/>.</summary>
    public Sprite?[]? m_vSprite;

    /// <summary>Shows how many halcons the player has of those that the next item grade needs.</summary>
    [Needed]
    public KQ_GaugeCtrl m_vGaugeCtrl = null!;

    private KQ_Difficulty m_eDifficulty;

    /// <summary>The selected reward multiplier, or 0 before the player has chosen one.</summary>
    private int m_iMagnification;

    /// <summary>Price and reward of the selected stage.</summary>
    private KQ_ShopData? m_vShop;

    /// <summary>Null before the player has chosen an element.</summary>
    private KQ_StageData? m_vStage;

    public enum KQ_GameObj
    {
        effect_element,
        effect_magnification,
        popup_element,
        popup_magnification,
        reward_group,
        boss_enable,
        boss_disable,
        btn_start,
        upgrade_group,
        key_cost,
        odin_cost,
        battle_info,
    }

    public enum KQ_Label
    {
        boss,
        btn_element,
        btn_magnification,
        reward,
        reward_min_max,
        odin,
        gauge,
        need,
        up_grade,
        current_grade,
        key,
    }

    public enum KQ_Sprite
    {
        boss,
        reward,
        upgrade,
    }

    /// <summary>Element of the selected stage, or <c>Count</c> if none is selected.</summary>
    public KQ_ElementType a_eElement =>
        GetElementType((KQ_ShopGoodsType?)m_vStage?.a_iAddRewardID ?? KQ_ShopGoodsType.count);

    protected override string HelpUrlKey => "text_key_url_daily_explanation";

    /// <summary>Not cached, because the day may change while the menu is open.</summary>
    private static KQ_ElementType TodayElement => GetElementType(Hero?.GetTodayReward() ?? KQ_ShopGoodsType.count);

    /// <summary>Prices of the reward multipliers at the selected difficulty, in rising order from X1.</summary>
    private IEnumerable<KQ_DayliShopData> MultiplierPrices =>
        KQ_ShopMGR.a_inst.a_vDayliShopData.Where(vPrice => vPrice.a_btDifficulty == (int)m_eDifficulty);

    /// <summary>Odin that the run costs without its reward multiplier.</summary>
    private int EntryPrice => IsPaidWithKey(a_eElement) ? 0 : m_vShop?.a_iPriceValue ?? 0;

    /// <summary>Odin that the run costs with its reward multiplier.</summary>
    private int TotalPrice
    {
        get
        {
            if (m_iMagnification < 2)
                return EntryPrice;

            var vMultiplier = MultiplierPrices.FirstOrDefault(vPrice => vPrice.a_iRate == m_iMagnification);
            return EntryPrice + (vMultiplier?.a_iPrice ?? 0);
        }
    }

    /// <summary>Returns the element of a halcon, or <c>Count</c> for other goods.</summary>
    public static KQ_ElementType GetElementType(KQ_ShopGoodsType eGoods) =>
        eGoods is >= KQ_ShopGoodsType.UpgradeStone_fire and <= KQ_ShopGoodsType.UpgradeStone_dark
            ? (KQ_ElementType)(eGoods - KQ_ShopGoodsType.UpgradeStone_fire)
            : KQ_ElementType.Count;

    /// <summary>Returns the halcon of an element, or <c>count</c> if there is none.</summary>
    public static KQ_ShopGoodsType GetShopGoodsType(KQ_ElementType eElement) =>
        eElement < KQ_ElementType.Count ? KQ_ShopGoodsType.UpgradeStone_fire + (int)eElement : KQ_ShopGoodsType.count;

    /// <summary>Returns the highest difficulty that the hero has unlocked.</summary>
    public static KQ_Difficulty GetDefaultDifficulty()
    {
        if (HasCleared(StageUnlockingHard))
            return KQ_Difficulty.hard;

        return HasCleared(StageUnlockingNormal) ? KQ_Difficulty.normal : KQ_Difficulty.easy;

        static bool HasCleared(int iStageID) => Hero?.GetStageDB(iStageID)?.IsCleared == true;
    }

    /// <summary>Opens the menu at the highest difficulty that the hero has unlocked.</summary>
    public void Init(Callback? onClose)
    {
        m_vCloseFunc = onClose;

        // Clears the selection of the last visit.
        InitOrigin();
        OnButtonDifficulty(GetDefaultDifficulty());
        m_vHottimeCtrl.OrNull()?.ResetEvent(KQ_StageType.daily, bStageUI: false);

        // If the player still needs this menu's tutorial, it begins here. It leads them into the easiest run.
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.LordOfElemental);
        if (IsTutorialRunning)
            Tutorial_INIT();

        ShowHelpOnFirstVisit(
            KQ_ExplanatinTYPE.Daily,
            bSeen: KQ_ResMGR.a_inst.a_CheckDailyExplanation,
            markSeen: vSettings => vSettings.a_CheckDailyExplanation = true
        );
    }

    public override void Redraw()
    {
        if (m_vStage != null)
            ShowDungeon(a_eElement);

        if (IsPartActive(KQ_GameObj.popup_element))
            OnButtonElement();

        if (IsPartActive(KQ_GameObj.popup_magnification))
            OnButtonMagnification();
    }

    public void OnButtonClose() => Close();

    public void OnButtonQuestion() => OpenHelpPage();

    /// <summary>Opens the list of elements.</summary>
    public void OnButtonElement()
    {
        SetPartActive(KQ_GameObj.popup_element, true);
        for (var eElement = KQ_ElementType.Fire; eElement < KQ_ElementType.Count; eElement++)
        {
            ShowElementPrice(eElement);
            ShowTodayMark(eElement);
        }
    }

    /// <summary>Marks today's element in the list, and lets the Enter key choose it.</summary>
    private void ShowTodayMark(KQ_ElementType eElement)
    {
        bool bToday = eElement == TodayElement;
        var vTodayMark = m_vElementTodayMark.At((int)eElement);
        vTodayMark?.SetActive(bToday);
        vTodayMark?.FindAbove<Button>().OrNull()?.Shortcut = bToday ? Key.Enter : Key.None;
    }

    /// <summary>Shows in the list of elements whether a run costs a dungeon key or odin.</summary>
    private void ShowElementPrice(KQ_ElementType eElement)
    {
        int iElement = (int)eElement;
        bool bPaidWithKey = IsPaidWithKey(eElement);
        m_vElementKeySprite.At(iElement)?.SetActive(bPaidWithKey);
        m_vElementOdinSprite.At(iElement)?.SetActive(!bPaidWithKey);

        int iOdin = GetShop(eElement)?.a_iPriceValue ?? 0;
        var vPriceLabel = m_vElementOdinCount.At(iElement);
        if (bPaidWithKey)
            ShowPrice(vPriceLabel, GetStage(eElement)?.GetPrice().Amount ?? 0, bTooHigh: false);
        else
            ShowPrice(vPriceLabel, iOdin, bTooHigh: Account.a_lOdin < iOdin);
    }

    public void SelectElement_Fire() => SelectElement(KQ_ElementType.Fire);

    public void SelectElement_Ice() => SelectElement(KQ_ElementType.Ice);

    public void SelectElement_Thunder() => SelectElement(KQ_ElementType.Thunder);

    public void SelectElement_Poison() => SelectElement(KQ_ElementType.Poison);

    public void SelectElement_Dark() => SelectElement(KQ_ElementType.Dark);

    public void SelectElement(KQ_ElementType eElement)
    {
        SetPartActive(KQ_GameObj.popup_element, false);
        ShowDungeon(eElement);
        if (m_vStage != null)
            UpdateBossExplain();
    }

    /// <summary>Selects and shows the stage of an element at the selected difficulty.</summary>
    private void ShowDungeon(KQ_ElementType eElement)
    {
        SetPartActive(KQ_GameObj.effect_element, false);
        SetLabel(KQ_Label.btn_element, KQ_ItemCtrl.GetElementTypeName(eElement));
        m_vStage = GetStage(eElement);
        m_vShop = GetShop(eElement);
        if (m_vStage == null || m_vShop == null)
            InitOrigin();
        else
            RefreshEverything();
    }

    public void OnButtonDifficulty_Easy() => OnButtonDifficulty(KQ_Difficulty.easy);

    public void OnButtonDifficulty_Normal() => OnButtonDifficulty(KQ_Difficulty.normal);

    public void OnButtonDifficulty_Hard() => OnButtonDifficulty(KQ_Difficulty.hard);

    public void OnButtonDifficulty(KQ_Difficulty eDifficulty)
    {
        m_eDifficulty = eDifficulty;
        SetDifficultyButton();
        if (m_vStage != null)
            SelectElement(a_eElement);
    }

    /// <summary>Opens the list of reward multipliers.</summary>
    public void OnButtonMagnification()
    {
        SetPartActive(KQ_GameObj.popup_magnification, true);

        // X1 is free and shows no price.
        foreach (var (i, vMultiplier) in MultiplierPrices.Index().Skip(1))
        {
            bool bTooHigh = Account.a_lOdin < EntryPrice + vMultiplier.a_iPrice;
            ShowPrice(m_vRateOdinCount.At(i), vMultiplier.a_iPrice, bTooHigh);
        }
    }

    public void SelectMagnification(KQ_IndexCtrl? vIndex)
    {
        if (vIndex.Exists())
            ResetMagnification(vIndex.a_iIndex);
    }

    public void ResetMagnification(int iRate)
    {
        m_iMagnification = iRate;
        SetPartActive(KQ_GameObj.popup_magnification, false);
        SetPartActive(KQ_GameObj.effect_magnification, false);
        SetLabel(KQ_Label.btn_magnification, "text_key_result_format_magnification", iRate);
        RefreshReward();
    }

    /// <summary>Starts the run. If it costs odin, asks the player first.</summary>
    public void OnButtonStart()
    {
        if (m_vStage == null || m_vShop == null || m_iMagnification == 0)
        {
            ShowMessage(Localization.Get("text_key_select_element_magnification"));
            return;
        }

        // If the stage is locked, this shows a message.
        bool bUnlocked = IsRequiredStageClear(m_vStage);
        if (!bUnlocked)
            return;

        // The price may have changed since it was shown, for example because a new day has begun.
        bool bKeyWasShown = IsPartActive(KQ_GameObj.key_cost);
        UpdateInsertCost();

        // If the button has promised to take a dungeon key, the player must not be charged odin instead.
        if (bKeyWasShown && IsTodaysKeyMissing)
            ShowMessage(Localization.Get("text_key_ui_warning_need_key"));
        else
            StartOrAskForOdin(TotalPrice);
    }

    private void StartOrAskForOdin(int iOdin)
    {
        if (Account.a_lOdin < iOdin)
            AskToBuyOdin();
        else if (iOdin == 0)
            StartRun(bTutorial: false);
        else
            AskToPay(iOdin);
    }

    /// <summary>
    /// True if the player needs a dungeon key for the selected element. Keys only pay for today's element, so this is
    /// false if midnight has passed and the element is now yesterday's.
    /// </summary>
    private bool IsTodaysKeyMissing => a_eElement == TodayElement && !IsPaidWithKey(a_eElement);

    private void AskToBuyOdin()
    {
        var vTopMenu = CurrentScreen?.a_vTopMenu.OrNull();
        var onYes = vTopMenu == null ? null : new Callback(vTopMenu, nameof(vTopMenu.OnOpenShopOdin));
        AskToConfirm(Localization.Get("text_key_ui_warning_go_shop"), onYes);
    }

    private void AskToPay(int iOdin)
    {
        string strQuestion = Localization.Format("text_key_format_odin_start", iOdin);
        AskToConfirm(strQuestion, new Callback(this, nameof(StartInsert), iOdin));
    }

    /// <summary>Starts the run. Asks again if the price has risen, for example because a new day has begun.</summary>
    /// <param name="iAgreedOdin">Odin that the player has agreed to pay.</param>
    public void StartInsert(int iAgreedOdin)
    {
        if (TotalPrice > iAgreedOdin)
            OnButtonStart();
        else
            StartRun(bTutorial: false);
    }

    public void Tutorial_startDaily() => StartRun(bTutorial: true);

    /// <summary>Returns whether a run costs a dungeon key instead of odin.</summary>
    private static bool IsPaidWithKey(KQ_ElementType eElement) =>
        Hero is { } vHero
        && vHero.IsDailyRunPaidWithKey(
            GetShopGoodsType(eElement),
            Account.GetServerDateNow(),
            Account.GetResources(KQ_ResourceType.daily_key)
        );

    private KQ_StageData? GetStage(KQ_ElementType eElement)
    {
        int iHalcon = (int)GetShopGoodsType(eElement);
        return GetStages(KQ_StageType.daily)
            .Find(vStage => vStage.a_eDifficulty == m_eDifficulty && vStage.a_iAddRewardID == iHalcon);
    }

    private KQ_ShopData? GetShop(KQ_ElementType eElement)
    {
        var eHalcon = GetShopGoodsType(eElement);
        return GetShopEntries(KQ_ShopTabType.daily_dungeon)
            .Where(vEntry => vEntry.a_ePriceType == KQ_ShopPriceType.odin)
            .FirstOrDefault(vEntry => vEntry.a_eGoodsType == eHalcon && vEntry.a_btDifficult == (int)m_eDifficulty);
    }

    private bool IsPartActive(KQ_GameObj ePart) => m_vGameObj.At((int)ePart)?.Active == true;

    private void SetPartActive(KQ_GameObj ePart, bool bActive) => m_vGameObj.At((int)ePart)?.SetActive(bActive);

    private void SetLabel(KQ_Label eLabel, string strTextKey, params object?[] vValues) =>
        ResetFormatKEY(m_vLabel.At((int)eLabel), strTextKey, vValues);

    private void SetSprite(KQ_Sprite eSprite, string strSpriteName) =>
        m_vSprite.At((int)eSprite)?.SpriteName = strSpriteName;

    /// <summary>Requests the run from the service, which charges its price. The run of the tutorial is free.</summary>
    private void StartRun(bool bTutorial)
    {
        if (m_vStage == null)
            return;

        var onStarted = new Callback(this, nameof(OnLoadScene));
        var vRequest = Account.DoAPI_PVE_STAGE_START(
            m_vStage.a_iID,
            GetShopGoodsType(a_eElement),
            m_iMagnification,
            bTutorial,
            onStarted
        );
        SendStartRequest(m_vStage, vRequest);
    }

    /// <summary>Marks the selected difficulty, and says which stage unlocks it if it is locked.</summary>
    private void SetDifficultyButton()
    {
        for (int i = 0; i < m_vDifficultyButtons.Length; i++)
        {
            var eDifficulty = (KQ_Difficulty)i;
            m_vDifficultyButtons[i].Chosen = eDifficulty == m_eDifficulty;
            m_vDifficultyLocks.At(i)?.SetActive(GetUnlockingStage(eDifficulty) != null);
        }

        var vUnlockingStage = GetUnlockingStage(m_eDifficulty);
        m_vLock.SetActive(vUnlockingStage != null);
        StageLock.Show(m_vStartButton, m_vLockText, vUnlockingStage);
    }

    /// <summary>Returns the stage that the hero must clear to unlock a difficulty. Null if it is unlocked.</summary>
    private static KQ_StageData? GetUnlockingStage(KQ_Difficulty eDifficulty)
    {
        // All elements of a difficulty require the same stage.
        var vLockedStage = GetStages(KQ_StageType.daily)
            .Find(vStage => vStage.a_eDifficulty == eDifficulty && !IsUnlocked(vStage));
        return vLockedStage?.a_vRequired;
    }

    /// <summary>Clears the selection, and asks the player to choose an element and a multiplier.</summary>
    private void InitOrigin()
    {
        m_vShop = null;
        m_vStage = null;
        m_iMagnification = 0;

        // Two effects draw attention to the buttons for the choice, and boss_disable shows the icons of all bosses.
        foreach (var ePart in Enum.GetValues<KQ_GameObj>())
        {
            bool bShownBeforeChoice =
                ePart is KQ_GameObj.effect_element or KQ_GameObj.effect_magnification or KQ_GameObj.boss_disable;
            SetPartActive(ePart, bShownBeforeChoice);
        }

        SetLabel(KQ_Label.btn_element, "text_key_select_element");
        SetLabel(KQ_Label.btn_magnification, "text_key_select_magnification");

        // Until the choice, the icon of the dungeon takes the place of the boss's icon.
        SetSprite(KQ_Sprite.boss, "content_daily");
        m_vNpcDialogue.Begin();
        ShowHeroAndStageRating(vStage: null);
    }

    private void Tutorial_INIT()
    {
        OnButtonDifficulty(KQ_Difficulty.easy);
        ResetMagnification(iRate: 1);
        SelectElement(TodayElement);
    }

    private void RefreshEverything()
    {
        RefreshReward();
        UpdateBossInfo();
        ShowHeroAndStageRating(m_vStage);
        RefreshUpgrade();
    }

    /// <summary>Shows the reward for the selected element and multiplier, and the price of the run.</summary>
    private void RefreshReward()
    {
        if (m_vShop == null || m_iMagnification == 0)
            return;

        SetPartActive(KQ_GameObj.reward_group, true);

        // m_vShop is the row of the run in the shop. It also describes the reward.
        SetLabel(KQ_Label.reward, m_vShop.a_strName);
        SetSprite(KQ_Sprite.reward, m_vShop.a_strIcon);

        int iMinimum = m_vShop.a_iCountMIN * m_iMagnification;
        int iMaximum = m_vShop.a_iCountMAX * m_iMagnification;
        if (iMinimum == iMaximum)
            SetLabel(KQ_Label.reward_min_max, "text_key_format_count", iMinimum);
        else
            SetLabel(KQ_Label.reward_min_max, "text_key_ui_format_min_max", iMinimum, iMaximum);

        UpdateInsertCost();
    }

    /// <summary>Shows the price of the run.</summary>
    private void UpdateInsertCost()
    {
        SetPartActive(KQ_GameObj.btn_start, true);
        SetPartActive(KQ_GameObj.key_cost, IsPaidWithKey(a_eElement));
        SetPartActive(KQ_GameObj.odin_cost, TotalPrice > 0);
        m_vOdinGuard.Enabled = TotalPrice > 0;

        SetLabel(KQ_Label.key, AmountFormatKey, m_vStage!.GetPrice().Amount);
        ShowPrice(m_vLabel.At((int)KQ_Label.odin), TotalPrice, bTooHigh: Account.a_lOdin < TotalPrice);
    }

    private void UpdateBossInfo()
    {
        int iElement = (int)a_eElement;
        SetPartActive(KQ_GameObj.boss_disable, false);
        SetPartActive(KQ_GameObj.boss_enable, true);
        m_vBossFigures.ShowOnly(iElement);
        SetSprite(KQ_Sprite.boss, BossIcons[iElement]);
        SetLabel(KQ_Label.boss, BossNameKeys[iElement]);
    }

    private void UpdateBossExplain() =>
        m_vNpcDialogue.Begin(
            a_eElement switch
            {
                KQ_ElementType.Fire => m_strFireBossExplainKEYs,
                KQ_ElementType.Ice => m_strIceBossExplainKEYs,
                KQ_ElementType.Thunder => m_strThunderBossExplainKEYs,
                KQ_ElementType.Poison => m_strPoisonBossExplainKEYs,
                _ => m_strDarkBossExplainKEYs,
            }
        );

    /// <summary>
    /// Shows how many halcons the player still needs to advance an item to the next grade. Halcons are the stones that
    /// this dungeon brings.
    /// </summary>
    private void RefreshUpgrade()
    {
        // The player is saving halcons for the upgrade from this grade to the next one.
        int iHeld = Account.GetElementalHalcon(a_eElement);
        var eCurrentGrade = KQ_ItemGradeData.GetNextGoalGradeType(iHeld);
        int iRequired = KQ_ItemGradeData.GetItemGradeData(eCurrentGrade)?.a_iGradeupItem ?? 0;
        if (iRequired <= 0)
            return;

        SetPartActive(KQ_GameObj.upgrade_group, true);
        SetSprite(KQ_Sprite.upgrade, m_vShop!.a_strIcon);
        m_vGaugeCtrl.InitValue(Math.Min(1, iHeld / (float)iRequired));
        SetLabel(KQ_Label.gauge, "text_key_ui_format_val_per_val", iHeld, iRequired);

        // Only for the last upgrade can the player have more than is required. Then nothing is missing.
        if (iHeld <= iRequired)
            SetLabel(KQ_Label.need, "text_key_format_need", iRequired - iHeld);
        else
            SetLabel(KQ_Label.need, PlainValueKey, "");

        ShowGrade(KQ_Label.current_grade, eCurrentGrade);
        ShowGrade(KQ_Label.up_grade, eCurrentGrade + 1);
    }

    private void ShowGrade(KQ_Label eLabel, KQ_ItemGradeType eGrade)
    {
        SetLabel(eLabel, KQ_ItemCtrl.GetGradeName(eGrade));
        m_vLabel.At((int)eLabel)?.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetGradeColor(eGrade));
    }
}
