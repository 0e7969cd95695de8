namespace Orvane.Game;

/// <summary>Gathers the materials of a growth, and shows what they would cost and give.</summary>
public class KQ_GrowItemCtrl : KQ_SimpleComp, ISmithyPanel, ILiveView
{
    /// <summary>So many slots stand side by side; more share the same span.</summary>
    private const int SlotsAbreast = 5;

    [TextKey]
    private static readonly IReadOnlyList<string> GuildBonusKeys =
    [
        "text_key_ui_format_guild_bonus_upgrade_01",
        "text_key_ui_format_guild_bonus_upgrade_02",
        "text_key_ui_format_guild_bonus_upgrade_03",
        "text_key_ui_format_guild_bonus_upgrade_04",
    ];

    [Needed]
    public ItemHeading m_vItemUI = null!;

    [Needed]
    public ChangeSheet m_vGrowStatSet = null!;

    [Needed]
    public PriceButton m_vGrowBtn = null!;

    [Needed]
    public PriceButton m_vFastGrowBtn = null!;

    [Needed]
    public Label m_vGrowListCount = null!;

    /// <summary>The ten places. The first child of each carries the slot and the tweens of its flight.</summary>
    [Needed]
    public SceneObject[] m_vGrowSlotSet = [];

    /// <summary>Says what to do while no material is registered.</summary>
    [Needed]
    public SceneObject m_vNoMaterial = null!;

    [Needed]
    public ProgressBar m_vItemEXP = null!;

    [Needed]
    public Sprite m_vSliderSprite = null!;

    /// <summary>The bar's colour for the member of a guild.</summary>
    public Colour m_vSliderColor;

    [Needed]
    public Label m_vItemEXPText = null!;

    [Needed]
    public Label m_vItemLVText = null!;

    [Needed]
    public Label m_vNextRise = null!;

    /// <summary>By grade, like their labels.</summary>
    [Needed]
    public Button[] m_vPopupAutoRegCheckBox = [];

    [Needed]
    public Label[] m_vPopupAutoRegCheckLabel = [];

    [Needed]
    public Label m_vGuildBonusLabel = null!;

    [Needed]
    public Label m_vGuildTerriPersonalRewardLabel = null!;

    [Needed]
    public LocalizedLabel m_vGradeSortingLabel = null!;

    private KQ_GearItem? m_vItem;
    private KQ_GearItem? m_vResultOriginItem;

    [NotContent]
    public KQ_GearItem? a_vItem
    {
        get => m_vItem;
        set => ResetINFO(value);
    }

    /// <summary>The target as the registered materials would leave it.</summary>
    [NotContent]
    public KQ_GearItem? a_vVirtualItem { get; private set; }

    /// <summary>Slots of the list, which hands them out anew whenever it is filled.</summary>
    [NotContent]
    public List<KQ_ItemCtrl> a_vGrowItemList { get; } = [];

    [NotContent]
    public int a_iRequireGrowGold { get; private set; }

    [NotContent]
    public int a_iRequireGrowCash { get; private set; }

    [NotContent]
    public bool a_bFastGrowth { get; set; }

    public IEnumerable<KQ_ItemBase> Materials => a_vGrowItemList.Select(vSlot => vSlot.a_vItem).OfType<KQ_ItemBase>();

    /// <summary>Below the high grades a few levels may change no value at all.</summary>
    public bool RaisesStats => a_vVirtualItem?.GetCoreLevel() > m_vItem?.GetCoreLevel();

    int ISmithyPanel.GoldNeeded => a_bFastGrowth ? 0 : a_iRequireGrowGold;

    int ISmithyPanel.OdinNeeded => a_bFastGrowth ? a_iRequireGrowCash : 0;

    private KQ_ItemTabType Tab => m_vItem?.a_vItemData?.a_eTabType ?? KQ_ItemTabType.count;

    private GrowthBonus Bonus =>
        new(
            (Account.a_vGuild?.a_vSKILLs.ElementAtOrDefault((int)Tab)?.a_btLevel ?? 0) * GrowthBonus.PerLevel(Tab),
            Account.a_vGuildPersonalInfo.a_fBounsReinforceValue
        );

    void ISmithyPanel.GiveUpOdin() => a_bFastGrowth = false;

    void ISmithyPanel.Follow()
    {
        m_vResultOriginItem = CreateOriginITEM(m_vItem!);
        m_vItemUI.Show(m_vItem!);
        ResetGrowItemList();
    }

    void ISmithyPanel.PlayResult() => OnItemGrowthStart();

    public void ResetINFO(KQ_GearItem? vITEM)
    {
        if (vITEM?.a_vItemData == null)
            return;

        (m_vItem, m_vResultOriginItem, a_bFastGrowth) = (vITEM, CreateOriginITEM(vITEM), false);
        m_vItemUI.Show(vITEM);
        foreach (var (i, vLabel) in m_vPopupAutoRegCheckLabel.Index())
            vLabel.Text = SmithyTexts.Grade((KQ_ItemGradeType)i);
        ResetSekectUpgradeSortingLabel();
        ResetBonusLabels();
        Forget();
    }

    public void AddShownValues(ref StateHash hash) => hash.AddGrowthBonus();

    /// <summary>A growth that is being played starts over by itself.</summary>
    public void Redraw()
    {
        if (m_vItem == null || !m_vGrowBtn.Owner.Active)
            return;

        ResetBonusLabels();
        ResetGrowItemList();
    }

    /// <summary>Starts over without materials, and leaves their slots' marks to the list.</summary>
    public void Forget()
    {
        foreach (var vPlace in m_vGrowSlotSet)
        {
            ItemHeading.Rewind(vPlace.Children[0]);
            vPlace.Children[0].Get<MoveTween>()!.Finished.Clear();
        }

        m_vGrowBtn.Owner.SetActive(true);
        a_vGrowItemList.Clear();
        EnableAllAutoRegMark(false);
        ResetGrowItemList();
    }

    /// <summary>Registers the slot's item, or takes it out again.</summary>
    public void Flip(KQ_ItemCtrl vSlot)
    {
        if (a_vGrowItemList.Contains(vSlot))
            Unregister(vSlot);
        else
            Register(vSlot);
        ResetGrowItemList();
    }

    public void Begin() => GradeCheckboxes.Begin(m_vPopupAutoRegCheckBox);

    public void ResetGrowItemList()
    {
        if (m_vItem == null)
            return;

        int iCount = a_vGrowItemList.Count;
        float fWidth = m_vGrowSlotSet[0].Get<Widget>()!.Width;
        float fStep = iCount <= SlotsAbreast ? fWidth : (SlotsAbreast - 1) * fWidth / (iCount - 1);
        foreach (var (i, vPlace) in m_vGrowSlotSet.Index())
        {
            vPlace.SetActive(i < iCount);
            if (i >= iCount)
                continue;

            vPlace.LocalPosition = m_vGrowSlotSet[0].LocalPosition + Vector3.UnitX * (i * fStep);
            ItemHeading.Fill(vPlace.Find<KQ_ItemCtrl>(alsoInactive: true)!, a_vGrowItemList[i].a_vItem);
        }

        m_vNoMaterial.SetActive(iCount == 0);
        m_vGrowListCount.Text = $"({iCount}/{Growth.MostMaterials})";
        ResetGrowEXP(m_vItem);
        ResetGrowValue(a_vVirtualItem!);
        ResetStatInfo(m_vItem, a_vVirtualItem!);
    }

    public void OnAutoRegCheckBoxClick(SceneObject? val)
    {
        if (GradeCheckboxes.Flip(m_vPopupAutoRegCheckBox, val) is not { } iGrade)
            return;

        ApplyTick(iGrade);
        ResetGrowItemList();
    }

    /// <summary>Switches between the lowest and the highest levels first.</summary>
    public void ResetSelectOneLevel()
    {
        KQ_ResMGR.a_inst.a_bSelectUpgradeOneLevel ^= true;
        KQ_ResMGR.a_inst.SaveSelectUpgradeOneLevel();
        ResetSekectUpgradeSortingLabel();
        ResetMaterialItem();

        // Imperishable items are never taken without a fresh tick.
        for (int iGrade = (int)KQ_ItemGradeType.mythology; iGrade >= 0; iGrade--)
            ApplyTick(iGrade);
        ResetGrowItemList();
    }

    public void EnableAllAutoRegMark(bool bEnable) =>
        Array.ForEach(m_vPopupAutoRegCheckBox, vBox => vBox.Chosen = bEnable);

    public void ResetMaterialItem()
    {
        Array.ForEach(a_vGrowItemList.ToArray(), Unregister);
        ResetGrowItemList();
    }

    public void OnItemGrowthStart()
    {
        GrowButtonEnable(false);
        foreach (var vPlace in m_vGrowSlotSet.Take(a_vGrowItemList.Count))
        {
            vPlace.Children[0].Get<MoveTween>()!.To = vPlace.ToLocal(m_vItemUI.m_vItemUI.Owner.Position);
            ItemHeading.Launch(vPlace.Children[0]);
        }

        if (a_vGrowItemList.Count == 0)
        {
            OnItemGrowthTweenFinished();
        }
        else
        {
            m_vGrowSlotSet[a_vGrowItemList.Count - 1]
                .Children[0]
                .Get<MoveTween>()!
                .Finished.Add(new Callback(this, nameof(OnItemGrowthTweenFinished)));
        }
    }

    public void OnItemGrowthTweenFinished()
    {
        SetResultPopup();
        ResetINFO(m_vItem);
        GrowButtonEnable(true);
    }

    public void GrowButtonEnable(bool bEnable)
    {
        m_vGrowBtn.Owner.SetActive(bEnable);
        m_vFastGrowBtn.Owner.SetActive(false);
    }

    private static KQ_GearItem CreateOriginITEM(KQ_GearItem vTarget) => vTarget.Copy();

    private void ResetSekectUpgradeSortingLabel() =>
        ResetLocalizeKEY(
            m_vGradeSortingLabel,
            KQ_ResMGR.a_inst.a_bSelectUpgradeOneLevel ? "text_key_ui_select_low_level" : "text_key_ui_select_top_level"
        );

    private void ApplyTick(int iGrade)
    {
        var vSlots = GradeCheckboxes.SlotsOf(iGrade);
        if (KQ_ResMGR.a_inst.a_bSelectUpgradeOneLevel == KQ_InventoryUI.Current?.a_bUpDownSortFlag)
            vSlots.Reverse();
        vSlots.ForEach(m_vPopupAutoRegCheckBox[iGrade].Chosen ? Register : Unregister);
    }

    private void Register(KQ_ItemCtrl vSlot)
    {
        if (
            m_vItem == null
            || vSlot.a_vItem == null
            || a_vGrowItemList.Count >= Growth.MostMaterials
            || a_vGrowItemList.Contains(vSlot)
            || !Growth.CanGrow(a_vVirtualItem!)
        )
        {
            return;
        }

        vSlot.SetMaterialSetEnabled(true);
        a_vGrowItemList.Add(vSlot);
        CreateVirtualITEM(m_vItem);
    }

    private void Unregister(KQ_ItemCtrl vSlot)
    {
        if (a_vGrowItemList.Remove(vSlot))
            vSlot.SetMaterialSetEnabled(false);
    }

    private void CreateVirtualITEM(KQ_GearItem vTarget) => a_vVirtualItem = vTarget.Copy(GrowItemEXP);

    private void GrowItemEXP(KQ_GearItem vPreview) =>
        Growth.AddExperience(vPreview, Growth.ExperienceOf(Materials, Bonus));

    private void ResetGrowEXP(KQ_GearItem vTarget)
    {
        CreateVirtualITEM(vTarget);
        (a_iRequireGrowGold, a_iRequireGrowCash) = (
            Growth.Price(vTarget, Materials, false),
            Growth.Price(vTarget, Materials, true)
        );

        // The smith pays for the one that he teaches.
        if (KQ_TutorialMGR.a_inst.IsFreeInTutorial(KQ_TutorialTYPE.Reinforce))
            a_iRequireGrowGold = 0;
        m_vGrowBtn.Show(a_iRequireGrowGold, a_vGrowItemList.Count > 0);
        m_vFastGrowBtn.Show(a_iRequireGrowCash, a_vGrowItemList.Count > 0);
    }

    private void ResetStatInfo(KQ_GearItem vTarget, KQ_GearItem vPreview)
    {
        m_vGrowStatSet.Clear().AddLevel(vTarget, vPreview).AddStats(vTarget, vPreview).AddOptions(vTarget, vPreview);
        m_vNextRise.Text = Growth.NextStrongerLevel(vPreview) is { } iLevel
            ? Localization.Format("text_key_smith_next_rise", iLevel)
            : "";
    }

    private void ResetGrowValue(KQ_GearItem vPreview)
    {
        var (lGathered, lNeeded) = Growth.Threshold(vPreview) is > 0 and var lThreshold
            ? (vPreview.a_lEXP, lThreshold)
            : (0, 1);
        m_vItemEXP.Value = (float)lGathered / lNeeded;
        m_vItemEXPText.Text = Growth.CanGrow(vPreview)
            ? $"{lGathered * 100 / lNeeded}%"
            : Localization.Get("text_key_ui_max");
        ResetFormatKEY(m_vItemLVText, "text_key_ui_format_level", vPreview.a_iUpgrade);
    }

    private void ResetBonusLabels()
    {
        m_vGuildTerriPersonalRewardLabel.Owner.SetActive(Account.a_vGuild != null);
        if (Account.a_vGuild is not { } vGuild)
        {
            ResetFormatKEY(m_vGuildBonusLabel, "text_key_ui_item_grow_nojoin_guild");
            return;
        }

        string? strKEY =
            vGuild.a_vSKILLs.Length >= GuildBonusKeys.Count ? GuildBonusKeys.ElementAtOrDefault((int)Tab) : null;
        ResetFormatKEY(m_vGuildBonusLabel, strKEY ?? "text_key_ui_format_guild_bonus_upgrade_05", (int)Bonus.Skill);
        ResetFormatKEY(
            m_vGuildTerriPersonalRewardLabel,
            "text_key_ui_weekly_terri_personal_reward",
            (int)Bonus.Territory
        );
        m_vSliderSprite.Colour = m_vSliderColor;
    }

    private void SetResultPopup()
    {
        KQ_InventoryUI.Current?.OnItemResultPopup(
            m_vResultOriginItem,
            m_vItem,
            true,
            KQ_InventoryUI.KQ_PopupDetailType.result
        );
        KQ_InventoryUI.Current?.ShowItemResult();
    }
}
