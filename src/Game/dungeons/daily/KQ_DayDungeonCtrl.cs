namespace Orvane.Game;

/// <summary>The menu of the daily dungeon: element, difficulty and rate, and what they cost and bring.</summary>
public class KQ_DayDungeonCtrl : DungeonMenu
{
    private const int NormalFromStage = 21200;
    private const int HardFromStage = 41200;

    private static readonly IReadOnlyList<string> BossIcons =
        ["mission_icon_9-5", "mission_icon_9-6", "mission_icon_9-2", "mission_icon_9-3", "mission_icon_9-4"];

    [TextKey]
    private static readonly IReadOnlyList<string> BossNames =
    [
        "text_key_stage_fire_king", "text_key_stage_ice_king", "text_key_stage_thunder_king", "text_key_stage_poison_king",
        "text_key_stage_dark_king",
    ];

    [TextKey]
    public string[] m_strFireBossExplainKEYs = [], m_strIceBossExplainKEYs = [], m_strThunderBossExplainKEYs = [],
        m_strPoisonBossExplainKEYs = [], m_strDarkBossExplainKEYs = [];
    /// <summary>By element: the kings' figures, of which one is shown.</summary>
    public SceneObject?[]? m_vKings;
    /// <summary>By difficulty.</summary>
    public Button[] m_vDifficultyButtons = [];
    /// <summary>By difficulty: shown while a stage must be cleared for it.</summary>
    public SceneObject?[]? m_vDifficultyLocks;
    /// <summary>Shown while the chosen difficulty is locked, with what opens it.</summary>
    [Needed] public SceneObject m_vLock = null!;
    [Needed] public Label m_vLockText = null!;
    [Needed] public Button m_vStart = null!;
    /// <summary>By element, in its chooser.</summary>
    public Label?[]? m_vElementOdinCount;
    /// <summary>By element, in its chooser.</summary>
    public SceneObject?[]? m_vElementOdinSprite, m_vElementKeySprite, m_vElementToday;
    /// <summary>By rate, from 1.</summary>
    public Label?[]? m_vRateOdinCount;
    /// <summary>By <see cref="KQ_GameObj"/>.</summary>
    public SceneObject?[]? m_vGameObj;
    /// <summary>By <see cref="KQ_Label"/>.</summary>
    public Label?[]? m_vLabel;
    /// <summary>By <see cref="KQ_Sprite"/>.</summary>
    public Sprite?[]? m_vSprite;
    [Needed] public KQ_GaugeCtrl m_vGaugeCtrl = null!;

    private KQ_Difficulty m_eDifficulty;
    private int m_iMagnification;
    private KQ_ShopData? m_vShop;
    private KQ_StageData? m_vStage;

    public enum KQ_GameObj
    {
        effect_element, effect_magnification, popup_element, popup_magnification, reward_group, boss_enable, boss_disable, btn_start,
        upgrade_group, key_cost, odin_cost, battle_info,
    }

    public enum KQ_Label { boss, btn_element, btn_magnification, reward, reward_min_max, odin, gauge, need, up_grade, current_grade, key }

    public enum KQ_Sprite { boss, reward, upgrade }

    public KQ_ElementType a_eElement => GetElementType((KQ_ShopGoodsType?)m_vStage?.a_iAddRewardID ?? KQ_ShopGoodsType.count);

    protected override string InfoKey => "text_key_url_daily_explanation";

    protected override string InfoPicture => "picture_dungeon";

    // Asked afresh every time, since the day may turn while the window is open.
    private static KQ_ElementType TodayElement => GetElementType(Hero?.GetTodayReward() ?? KQ_ShopGoodsType.count);

    private IEnumerable<KQ_DayliShopData> Fees =>
        KQ_ShopMGR.a_inst.a_vDayliShopData.Where(vFee => vFee.a_btDifficulty == (int)m_eDifficulty);

    private int EntryOdin => TakesKey(a_eElement) ? 0 : m_vShop?.a_iPriceValue ?? 0;

    private int NeedOdinCount => EntryOdin
        + (m_iMagnification < 2 ? 0 : Fees.FirstOrDefault(vFee => vFee.a_iRate == m_iMagnification)?.a_iPrice ?? 0);

    public static KQ_ElementType GetElementType(KQ_ShopGoodsType eGoods) =>
        eGoods is >= KQ_ShopGoodsType.UpgradeStone_fire and <= KQ_ShopGoodsType.UpgradeStone_dark
            ? (KQ_ElementType)(eGoods - KQ_ShopGoodsType.UpgradeStone_fire)
            : KQ_ElementType.Count;

    public static KQ_ShopGoodsType GetShopGoodsType(KQ_ElementType eElement) =>
        (uint)eElement < (uint)KQ_ElementType.Count ? KQ_ShopGoodsType.UpgradeStone_fire + (int)eElement : KQ_ShopGoodsType.count;

    public static KQ_Difficulty GetDefaultDifficulty()
    {
        return Cleared(HardFromStage) ? KQ_Difficulty.hard : Cleared(NormalFromStage) ? KQ_Difficulty.normal : KQ_Difficulty.easy;

        static bool Cleared(int iStageID) => Hero?.GetStageDB(iStageID)?.a_eResult < KQ_StageResult.Count;
    }

    public void Init(Callback? onClose)
    {
        m_vCloseFunc = onClose;
        InitOrigin();
        OnButtonDifficulty(GetDefaultDifficulty());
        m_vHottimeCtrl.OrNone()?.ResetEvent(KQ_StageType.daily, false);
        KQ_TutorialMGR.a_inst.ContinueTutorial(KQ_TutorialTYPE.LordOfElemental);
        if (IsTutorialRunning)
            Tutorial_INIT();
        ExplainOnce(KQ_ExplanatinTYPE.Daily, KQ_ResMGR.a_inst.a_CheckDailyExplanation, vRes => vRes.a_CheckDailyExplanation = true);
    }

    public override void Redraw()
    {
        if (m_vStage != null)
            ShowElement(a_eElement);
        if (m_vGameObj.At((int)KQ_GameObj.popup_element) is { Active: true })
            OnButtonElement();
        if (m_vGameObj.At((int)KQ_GameObj.popup_magnification) is { Active: true })
            OnButtonMagnification();
    }

    public void OnButtonClose() => Close();

    public void OnButtonQuestion() => OpenInfo();

    public void OnButtonElement()
    {
        Show(KQ_GameObj.popup_element, true);
        for (var eElement = KQ_ElementType.Fire; eElement < KQ_ElementType.Count; eElement++)
        {
            var (i, bKey) = ((int)eElement, TakesKey(eElement));
            m_vElementKeySprite.At(i).OrNone()?.SetActive(bKey);
            m_vElementOdinSprite.At(i).OrNone()?.SetActive(!bKey);
            m_vElementToday.At(i).OrNone()?.SetActive(eElement == TodayElement);
            m_vElementToday.At(i).OrNone()?.FindAbove<Button>().OrNone()?.Shortcut = eElement == TodayElement ? Key.Enter : Key.None;
            var iPrice = bKey ? 1 : GetShop(eElement)?.a_iPriceValue ?? 0;
            ShowPrice(m_vElementOdinCount.At(i), iPrice, !bKey && Account.a_lOdin < iPrice);
        }
    }

    public void SelectElement_Fire() => SelectElement(KQ_ElementType.Fire);

    public void SelectElement_Ice() => SelectElement(KQ_ElementType.Ice);

    public void SelectElement_Thunder() => SelectElement(KQ_ElementType.Thunder);

    public void SelectElement_Poison() => SelectElement(KQ_ElementType.Poison);

    public void SelectElement_Dark() => SelectElement(KQ_ElementType.Dark);

    /// <summary>The keeper tells of another king from the start, and goes on about the same one.</summary>
    public void SelectElement(KQ_ElementType eElement)
    {
        var eBefore = a_eElement;
        Show(KQ_GameObj.popup_element, false);
        ShowElement(eElement);
        if (m_vStage != null && a_eElement != eBefore)
            UpdateBossExplain();
    }

    private void ShowElement(KQ_ElementType eElement)
    {
        Show(KQ_GameObj.effect_element, false);
        Write(KQ_Label.btn_element, KQ_ItemCtrl.GetElementTypeName(eElement));
        (m_vStage, m_vShop) = (GetStage(eElement), GetShop(eElement));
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

    public void OnButtonMagnification()
    {
        Show(KQ_GameObj.popup_magnification, true);
        foreach (var (i, vFee) in Fees.Index().Skip(1))
            ShowPrice(m_vRateOdinCount.At(i), vFee.a_iPrice, Account.a_lOdin < EntryOdin + vFee.a_iPrice);
    }

    public void SelectMagnification(KQ_IndexCtrl? vIndex)
    {
        if (vIndex.Exists())
            ResetMagnification(vIndex.a_iIndex);
    }

    public void ResetMagnification(int iRate)
    {
        Show(KQ_GameObj.popup_magnification, false);
        Show(KQ_GameObj.effect_magnification, false);
        Write(KQ_Label.btn_magnification, "text_key_result_format_magnification", m_iMagnification = iRate);
        RefreshReward();
    }

    public void OnButtonStart()
    {
        if (m_vStage == null || m_vShop == null || m_iMagnification == 0)
        {
            Tell(Localization.Get("text_key_select_element_magnification"));
            return;
        }

        if (!IsRequiredStageClear(m_vStage))
            return;
        var bKeyShown = m_vGameObj.At((int)KQ_GameObj.key_cost).OrNone()?.Active == true;
        UpdateInsertCost();
        if (bKeyShown && a_eElement == TodayElement && !TakesKey(a_eElement))
            Tell(Localization.Get(NeedKeyKey));
        else if (Account.a_lOdin < NeedOdinCount)
        {
            var vBar = Screen?.a_vTopMenu.OrNone();
            Ask(Localization.Get("text_key_ui_warning_go_shop"), vBar == null ? null : new Callback(vBar, nameof(vBar.OnOpenShopOdin)));
        }
        else if (NeedOdinCount == 0)
            StartInsert(0);
        else
        {
            // The same Enter has led through all choices up to here, and must not agree to the price as well.
            Ask(Localization.Format("text_key_format_odin_start", NeedOdinCount), new Callback(this, nameof(StartInsert), NeedOdinCount));
            m_vRequestMsgUI.OrNone()?.Add<Proposal>();
        }
    }

    /// <summary>Asks again if the day has turned since the player agreed to a price.</summary>
    public void StartInsert(int iAgreedOdin)
    {
        if (NeedOdinCount > iAgreedOdin)
            OnButtonStart();
        else
            Send(bTutorial: false);
    }

    public void Tutorial_startDaily() => Send(bTutorial: true);

    private static bool TakesKey(KQ_ElementType eElement) =>
        eElement == TodayElement && Account.GetResources(KQ_ResourceType.daily_key) > 0;

    private KQ_StageData? GetStage(KQ_ElementType eElement) => StagesOf(KQ_StageType.daily)
        .Find(vRow => vRow.a_eDifficulty == m_eDifficulty && vRow.a_iAddRewardID == (int)GetShopGoodsType(eElement));

    private KQ_ShopData? GetShop(KQ_ElementType eElement) => OffersOf(KQ_ShopTabType.daily_dungeon).Find(vOffer =>
        vOffer.a_eGoodsType == GetShopGoodsType(eElement) && vOffer.a_btDifficult == (int)m_eDifficulty
        && vOffer.a_ePriceType == KQ_ShopPriceType.odin);

    private void Show(KQ_GameObj ePart, bool bShown) => m_vGameObj.At((int)ePart).OrNone()?.SetActive(bShown);

    private void Write(KQ_Label eLabel, string strKEY, params object?[] vPARAMs) =>
        ResetFormatKEY(m_vLabel.At((int)eLabel), strKEY, vPARAMs);

    private void Send(bool bTutorial)
    {
        if (m_vStage == null)
            return;
        var onStarted = new Callback(this, nameof(OnLoadScene));
        StartOnce(
            m_vStage, Account.DoAPI_PVE_STAGE_START(m_vStage.a_iID, GetShopGoodsType(a_eElement), m_iMagnification, bTutorial, onStarted));
    }

    private void SetDifficultyButton()
    {
        foreach (var (i, vButton) in m_vDifficultyButtons.Index())
        {
            vButton.Chosen = i == (int)m_eDifficulty;
            m_vDifficultyLocks.At(i).OrNone()?.SetActive(LockedBy((KQ_Difficulty)i) != null);
        }

        var vRequired = LockedBy(m_eDifficulty);
        m_vLock.SetActive(vRequired != null);
        StageLock.Show(m_vStart, m_vLockText, vRequired);
    }

    /// <summary>The kings of a difficulty wait for the same stage.</summary>
    private static KQ_StageData? LockedBy(KQ_Difficulty eDifficulty) =>
        StagesOf(KQ_StageType.daily).Find(vRow => vRow.a_eDifficulty == eDifficulty && !IsOpen(vRow))?.a_vRequired;

    private void InitOrigin()
    {
        (m_vShop, m_vStage, m_iMagnification) = (null, null, 0);
        foreach (var ePart in Enum.GetValues<KQ_GameObj>())
            Show(ePart, ePart is KQ_GameObj.effect_element or KQ_GameObj.effect_magnification or KQ_GameObj.boss_disable);
        Write(KQ_Label.btn_element, "text_key_select_element");
        Write(KQ_Label.btn_magnification, "text_key_select_magnification");
        m_vSprite.At((int)KQ_Sprite.boss).OrNone()?.SpriteName = "content_daily";
        m_vTalk.Begin();
        ShowRatings(null);
    }

    private void Tutorial_INIT()
    {
        OnButtonDifficulty(KQ_Difficulty.easy);
        ResetMagnification(1);
        SelectElement(TodayElement);
    }

    private void RefreshEverything()
    {
        RefreshReward();
        UpdateBossInfo();
        ShowRatings(m_vStage);
        RefreshUpgrade();
    }

    private void RefreshReward()
    {
        if (m_vShop == null || m_iMagnification == 0)
            return;
        var (iLeast, iMost) = (m_vShop.a_iCountMIN * m_iMagnification, m_vShop.a_iCountMAX * m_iMagnification);
        Show(KQ_GameObj.reward_group, true);
        Write(KQ_Label.reward, m_vShop.a_strName);
        Write(KQ_Label.reward_min_max, iLeast == iMost ? "text_key_format_count" : "text_key_ui_format_min_max", iLeast, iMost);
        m_vSprite.At((int)KQ_Sprite.reward).OrNone()?.SpriteName = m_vShop.a_strIcon;
        UpdateInsertCost();
    }

    private void UpdateInsertCost()
    {
        Show(KQ_GameObj.btn_start, true);
        Show(KQ_GameObj.key_cost, TakesKey(a_eElement));
        Show(KQ_GameObj.odin_cost, NeedOdinCount > 0);
        Write(KQ_Label.key, AmountKey, KQ_TutorialMGR.a_inst.Treats(KQ_TutorialTYPE.LordOfElemental) ? 0 : 1);
        ShowPrice(m_vLabel.At((int)KQ_Label.odin), NeedOdinCount, Account.a_lOdin < NeedOdinCount);
    }

    private void UpdateBossInfo()
    {
        var i = (int)a_eElement;
        Show(KQ_GameObj.boss_disable, false);
        Show(KQ_GameObj.boss_enable, true);
        m_vKings.ShowOnly(i);
        m_vSprite.At((int)KQ_Sprite.boss).OrNone()?.SpriteName = BossIcons[i];
        Write(KQ_Label.boss, BossNames[i]);
    }

    private void UpdateBossExplain() => m_vTalk.Begin(a_eElement switch
    {
        KQ_ElementType.Fire => m_strFireBossExplainKEYs,
        KQ_ElementType.Ice => m_strIceBossExplainKEYs,
        KQ_ElementType.Thunder => m_strThunderBossExplainKEYs,
        KQ_ElementType.Poison => m_strPoisonBossExplainKEYs,
        _ => m_strDarkBossExplainKEYs,
    });

    private void RefreshUpgrade()
    {
        var iHave = Account.GetElementalHalcon(a_eElement);
        var eGrade = KQ_ItemGradeData.GetNextGoalGradeType(iHave);
        if (KQ_ItemGradeData.GetItemGradeData(eGrade)?.a_iGradeupItem is not (> 0 and var iGoal))
            return;
        Show(KQ_GameObj.upgrade_group, true);
        m_vSprite.At((int)KQ_Sprite.upgrade).OrNone()?.SpriteName = m_vShop!.a_strIcon;
        m_vGaugeCtrl.InitValue(Math.Min(1, iHave / (float)iGoal));
        Write(KQ_Label.gauge, "text_key_ui_format_val_per_val", iHave, iGoal);
        Write(KQ_Label.need, iGoal < iHave ? m_strValueKEY : "text_key_format_need", iGoal < iHave ? "" : iGoal - iHave);
        foreach (var (eLabel, eShown) in new[] { (KQ_Label.current_grade, eGrade), (KQ_Label.up_grade, eGrade + 1) })
        {
            Write(eLabel, KQ_ItemCtrl.GetGradeName(eShown));
            m_vLabel.At((int)eLabel).OrNone()?.Colour = ColourTags.Lift(KQ_ItemCtrl.GetGradeColor(eShown));
        }
    }
}
