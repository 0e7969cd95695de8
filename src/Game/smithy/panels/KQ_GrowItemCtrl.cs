namespace Orvane.Game;

/// <summary>
/// Panel that levels up an item. The player selects up to ten materials, and sees what they cost and how the item would
/// change.
/// </summary>
public class KQ_GrowItemCtrl : KQ_SimpleComp, ISmithyPanel, ILiveView
{
    /// <summary>Up to this many materials are shown side by side. More of them overlap.</summary>
    private const int SlotsWithoutOverlap = 5;

    /// <summary>Text keys for the bonus of the guild skill, by <see cref="KQ_ItemTabType"/>.</summary>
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

    /// <summary>Shows how the item would change.</summary>
    [Needed]
    public ChangeSheet m_vGrowStatSet = null!;

    /// <summary>Button that pays with gold.</summary>
    [Needed]
    public PriceButton m_vGrowBtn = null!;

    /// <summary>Button that pays with odin.</summary>
    [Needed]
    public PriceButton m_vFastGrowBtn = null!;

    /// <summary>Number of selected materials, such as "(3/10)".</summary>
    [Needed]
    public Label m_vGrowListCount = null!;

    /// <summary>
    /// The ten places of the materials. The first child of each has the slot, and the tweens that let it fly to the
    /// item.
    /// </summary>
    [Needed]
    public SceneObject[] m_vGrowSlotSet = [];

    /// <summary>Explains what to do. Shown if no material is selected.</summary>
    [Needed]
    public SceneObject m_vNoMaterial = null!;

    [Needed]
    public ProgressBar m_vItemEXP = null!;

    /// <summary>The filled part of <see cref="m_vItemEXP"/>.</summary>
    [Needed]
    public Sprite m_vSliderSprite = null!;

    /// <summary>Colour of the bar if the player has a guild.</summary>
    public Colour m_vSliderColor;

    [Needed]
    public Label m_vItemEXPText = null!;

    [Needed]
    public Label m_vItemLVText = null!;

    /// <summary>Tells at which level the stats become higher.</summary>
    [Needed]
    public Label m_vNextRise = null!;

    /// <summary>Checkboxes that select all materials of a grade, by <see cref="KQ_ItemGradeType"/>.</summary>
    [Needed]
    public Button[] m_vPopupAutoRegCheckBox = [];

    /// <summary>Labels of the checkboxes, by grade.</summary>
    [Needed]
    public Label[] m_vPopupAutoRegCheckLabel = [];

    [Needed]
    public Label m_vGuildBonusLabel = null!;

    [Needed]
    public Label m_vGuildTerriPersonalRewardLabel = null!;

    /// <summary>Tells whether the checkboxes select the lowest or the highest levels first.</summary>
    [Needed]
    public LocalizedLabel m_vGradeSortingLabel = null!;

    private KQ_GearItem? m_vItem;

    // A copy of the item as it was before the work. The result window compares it with the new one.
    private KQ_GearItem? m_vResultOriginItem;

    /// <summary>The item to level up. Setting it also deselects all materials.</summary>
    [NotContent]
    public KQ_GearItem? a_vItem
    {
        get => m_vItem;
        set => ResetINFO(value);
    }

    /// <summary>A copy of the item as it would be after using the selected materials.</summary>
    [NotContent]
    public KQ_GearItem? a_vVirtualItem { get; private set; }

    /// <summary>Slots of the inventory's list whose items are selected as materials.</summary>
    [NotContent]
    public List<KQ_ItemCtrl> a_vGrowItemList { get; } = [];

    [NotContent]
    public int a_iRequireGrowGold { get; private set; }

    [NotContent]
    public int a_iRequireGrowCash { get; private set; }

    /// <summary>True if the player has chosen to pay with odin.</summary>
    [NotContent]
    public bool a_bFastGrowth { get; set; }

    public IEnumerable<KQ_ItemBase> Materials => a_vGrowItemList.Select(vSlot => vSlot.a_vItem).OfType<KQ_ItemBase>();

    int ISmithyPanel.GoldNeeded => a_bFastGrowth ? 0 : a_iRequireGrowGold;

    int ISmithyPanel.OdinNeeded => a_bFastGrowth ? a_iRequireGrowCash : 0;

    /// <summary>The inventory's tab that lists the item.</summary>
    private KQ_ItemTabType Tab => m_vItem?.a_vItemData?.a_eTabType ?? KQ_ItemTabType.count;

    /// <summary>The guild's bonuses on the experience of materials.</summary>
    private GrowthBonus Bonus
    {
        get
        {
            var btSkillLevel = Account.a_vGuild?.a_vSKILLs.ElementAtOrDefault((int)Tab)?.a_btLevel ?? 0;
            return new GrowthBonus(
                Skill: btSkillLevel * GrowthBonus.GetBonusPerLevel(Tab),
                Territory: Account.a_vGuildPersonalInfo.a_fBounsReinforceValue
            );
        }
    }

    void ISmithyPanel.UseGoldInstead() => a_bFastGrowth = false;

    void ISmithyPanel.PlayResult() => OnItemGrowthStart();

    /// <summary>Shows the item to level up, without any materials yet.</summary>
    public void ResetINFO(KQ_GearItem? vITEM)
    {
        if (vITEM?.a_vItemData == null)
            return;

        m_vItem = vITEM;

        // After the level-up, the result window compares the item with this copy.
        m_vResultOriginItem = CreateOriginITEM(vITEM);
        a_bFastGrowth = false;
        m_vItemUI.Show(vITEM);
        NameCheckboxes();
        ResetSekectUpgradeSortingLabel();
        ResetBonusLabels();
        DeselectMaterials();
    }

    public void AddShownValues(ref StateHash hash) => hash.AddGrowthBonus();

    public void Redraw()
    {
        // While the materials fly to the item, the button is hidden. The panel is filled again after that.
        var isAnimating = !m_vGrowBtn.Owner.Active;
        if (m_vItem == null || isAnimating)
            return;

        ResetBonusLabels();
        ResetGrowItemList();
    }

    /// <summary>
    /// Deselects all materials, but does not change the marks on their slots in the inventory's list. The list does
    /// that when it is filled.
    /// </summary>
    public void DeselectMaterials()
    {
        // During a level-up, the pictures of the materials fly to the item. Put them back in their places.
        foreach (var vPlace in m_vGrowSlotSet)
        {
            var vPicture = vPlace.Children[0];
            ItemHeading.ResetTweens(vPicture);
            vPicture.Get<MoveTween>()!.Finished.Clear();
        }

        m_vGrowBtn.Owner.SetActive(true);
        a_vGrowItemList.Clear();

        // Clear the checkboxes that select all items of a grade.
        EnableAllAutoRegMark(false);
        ResetGrowItemList();
    }

    /// <summary>Selects the item of a slot as material, or deselects it.</summary>
    public void ToggleMaterial(KQ_ItemCtrl vSlot)
    {
        if (a_vGrowItemList.Contains(vSlot))
            DeselectMaterial(vSlot);
        else
            SelectMaterial(vSlot);

        ResetGrowItemList();
    }

    /// <summary>Moves the keyboard focus to a checkbox.</summary>
    public void SetInitialFocus() => GradeCheckboxes.FocusLowestGrade(m_vPopupAutoRegCheckBox);

    /// <summary>Shows the selected materials, their price, and how the item would change.</summary>
    public void ResetGrowItemList()
    {
        if (m_vItem == null)
            return;

        ShowMaterials();
        ResetGrowEXP(m_vItem);
        ResetGrowValue(a_vVirtualItem!);
        ResetStatInfo(m_vItem, a_vVirtualItem!);
    }

    /// <summary>Shows the selected materials side by side, and their number.</summary>
    private void ShowMaterials()
    {
        var iCount = a_vGrowItemList.Count;
        var fDistance = m_vGrowSlotSet[0].Get<Widget>()!.Width;
        if (iCount > SlotsWithoutOverlap)
        {
            // There is no room for more slots side by side, so they overlap. The last one always has the same place.
            var fFromFirstToLast = (SlotsWithoutOverlap - 1) * fDistance;
            fDistance = fFromFirstToLast / (iCount - 1);
        }

        for (var i = 0; i < m_vGrowSlotSet.Length; i++)
        {
            var vPlace = m_vGrowSlotSet[i];
            vPlace.SetActive(i < iCount);
            if (i >= iCount)
                continue;

            vPlace.LocalPosition = m_vGrowSlotSet[0].LocalPosition + Vector3.UnitX * (i * fDistance);
            ItemHeading.Fill(vPlace.Find<KQ_ItemCtrl>(alsoInactive: true)!, a_vGrowItemList[i].a_vItem);
        }

        m_vNoMaterial.SetActive(iCount == 0);
        m_vGrowListCount.Text = $"({iCount}/{Growth.MaxMaterials})";
    }

    /// <summary>Called when the player presses the checkbox of a grade.</summary>
    public void OnAutoRegCheckBoxClick(SceneObject? val)
    {
        if (GradeCheckboxes.ToggleGrade(m_vPopupAutoRegCheckBox, val) is not { } iGrade)
            return;

        ApplyCheckboxOfGrade(iGrade);
        ResetGrowItemList();
    }

    /// <summary>
    /// Called by the button that changes whether the checkboxes select the lowest or the highest levels first. Selects
    /// the materials again.
    /// </summary>
    public void ResetSelectOneLevel()
    {
        var vOptions = KQ_ResMGR.a_inst;
        var bWasLowestFirst = vOptions.a_bSelectUpgradeOneLevel;
        vOptions.a_bSelectUpgradeOneLevel = !bWasLowestFirst;
        vOptions.SaveSelectUpgradeOneLevel();
        ResetSekectUpgradeSortingLabel();

        // Deselect all materials, and then select those of the ticked grades again, in the new order. Items of the
        // highest grade stay deselected: they are too valuable to be selected without a click on their checkbox.
        ResetMaterialItem();
        const KQ_ItemGradeType SecondHighestGrade = KQ_ItemGradeType.mythology;
        for (var iGrade = (int)SecondHighestGrade; iGrade >= 0; iGrade--)
            ApplyCheckboxOfGrade(iGrade);

        ResetGrowItemList();
    }

    /// <summary>Ticks or unticks all checkboxes.</summary>
    public void EnableAllAutoRegMark(bool bEnable)
    {
        foreach (var vCheckbox in m_vPopupAutoRegCheckBox)
            vCheckbox.Chosen = bEnable;
    }

    /// <summary>Deselects all materials.</summary>
    public void ResetMaterialItem()
    {
        foreach (var vSlot in a_vGrowItemList.ToArray())
            DeselectMaterial(vSlot);

        ResetGrowItemList();
    }

    /// <summary>
    /// Called when the service has levelled up the item. Lets the materials fly to the item. The result appears when
    /// the last one has arrived.
    /// </summary>
    public void OnItemGrowthStart()
    {
        GrowButtonEnable(false);
        if (a_vGrowItemList.Count == 0)
        {
            OnItemGrowthTweenFinished();
            return;
        }

        var vItemPosition = m_vItemUI.m_vItemUI.Owner.Position;
        foreach (var vPlace in m_vGrowSlotSet.Take(a_vGrowItemList.Count))
        {
            var vMaterial = vPlace.Children[0];
            vMaterial.Get<MoveTween>()!.To = vPlace.ToLocal(vItemPosition);
            ItemHeading.PlayTweens(vMaterial);
        }

        var vLastMaterial = m_vGrowSlotSet[a_vGrowItemList.Count - 1].Children[0];
        vLastMaterial.Get<MoveTween>()!.Finished.Add(new Callback(this, nameof(OnItemGrowthTweenFinished)));
    }

    /// <summary>Shows the result, and prepares the panel for the next level-up.</summary>
    public void OnItemGrowthTweenFinished()
    {
        SetResultPopup();
        ResetINFO(m_vItem);
        GrowButtonEnable(true);
    }

    /// <summary>Shows or hides the button for gold. The button for odin is always hidden.</summary>
    public void GrowButtonEnable(bool bEnable)
    {
        m_vGrowBtn.Owner.SetActive(bEnable);
        m_vFastGrowBtn.Owner.SetActive(false);
    }

    /// <summary>Returns a copy of the item, with which the result compares it later.</summary>
    private static KQ_GearItem CreateOriginITEM(KQ_GearItem vTarget) => vTarget.Copy();

    /// <summary>Each checkbox selects the materials of one grade.</summary>
    private void NameCheckboxes()
    {
        for (var i = 0; i < m_vPopupAutoRegCheckLabel.Length; i++)
            m_vPopupAutoRegCheckLabel[i].Text = SmithyTexts.GetGradeName((KQ_ItemGradeType)i);
    }

    private void ResetSekectUpgradeSortingLabel()
    {
        var isLowestFirst = KQ_ResMGR.a_inst.a_bSelectUpgradeOneLevel;
        ResetLocalizeKEY(
            m_vGradeSortingLabel,
            isLowestFirst ? "text_key_ui_select_low_level" : "text_key_ui_select_top_level"
        );
    }

    /// <summary>
    /// Returns the slots with items of a grade. They begin with the lowest or the highest levels, as the player has
    /// chosen, because there is only room for ten materials.
    /// </summary>
    private static List<KQ_ItemCtrl> FindSlotsInOrderOfUse(int iGrade)
    {
        var vSlots = GradeCheckboxes.FindSlotsOfGrade(iGrade);
        var isLowestWanted = KQ_ResMGR.a_inst.a_bSelectUpgradeOneLevel;
        var isLowestListedFirst = KQ_InventoryUI.Current?.a_bUpDownSortFlag == false;
        if (isLowestWanted != isLowestListedFirst)
            vSlots.Reverse();

        return vSlots;
    }

    /// <summary>
    /// Selects all items of a grade as materials if its checkbox is ticked. Otherwise deselects them.
    /// </summary>
    private void ApplyCheckboxOfGrade(int iGrade)
    {
        var isTicked = m_vPopupAutoRegCheckBox[iGrade].Chosen;
        foreach (var vSlot in FindSlotsInOrderOfUse(iGrade))
        {
            if (isTicked)
                SelectMaterial(vSlot);
            else
                DeselectMaterial(vSlot);
        }
    }

    /// <summary>
    /// Selects a material. Does nothing if there are already ten, or enough for the item's highest level.
    /// </summary>
    private void SelectMaterial(KQ_ItemCtrl vSlot)
    {
        if (m_vItem == null || vSlot.a_vItem == null || a_vGrowItemList.Contains(vSlot))
            return;

        if (a_vGrowItemList.Count >= Growth.MaxMaterials || !Growth.CanGrow(a_vVirtualItem!))
            return;

        vSlot.SetMaterialSetEnabled(true);
        a_vGrowItemList.Add(vSlot);
        CreateVirtualITEM(m_vItem);
    }

    private void DeselectMaterial(KQ_ItemCtrl vSlot)
    {
        var bWasSelected = a_vGrowItemList.Remove(vSlot);
        if (bWasSelected)
            vSlot.SetMaterialSetEnabled(false);
    }

    /// <summary>Calculates how the item would be after using the materials.</summary>
    private void CreateVirtualITEM(KQ_GearItem vTarget) => a_vVirtualItem = vTarget.Copy(GrowItemEXP);

    private void GrowItemEXP(KQ_GearItem vPreview) =>
        Growth.AddExperience(vPreview, Growth.GetMaterialExperience(Materials, Bonus));

    /// <summary>Calculates the preview and the prices, and shows the prices.</summary>
    private void ResetGrowEXP(KQ_GearItem vTarget)
    {
        CreateVirtualITEM(vTarget);

        // A fast level-up costs odin instead of gold.
        a_iRequireGrowCash = Growth.GetPrice(vTarget, Materials, bOdin: true);

        // The level-up in the tutorial is free. (The tutorial is called "Reinforce", but is about levelling up.)
        var isFree = KQ_TutorialMGR.a_inst.IsFreeInTutorial(KQ_TutorialTYPE.Reinforce);
        a_iRequireGrowGold = isFree ? 0 : Growth.GetPrice(vTarget, Materials, bOdin: false);

        var hasMaterials = a_vGrowItemList.Count > 0;
        m_vGrowBtn.Show(a_iRequireGrowGold, hasMaterials);
        m_vFastGrowBtn.Show(a_iRequireGrowCash, hasMaterials);
    }

    /// <summary>
    /// Shows how level, stats and options would change, and at which level the stats become higher again.
    /// </summary>
    private void ResetStatInfo(KQ_GearItem vTarget, KQ_GearItem vPreview)
    {
        m_vGrowStatSet.Clear().AddLevel(vTarget, vPreview).AddStats(vTarget, vPreview).AddOptions(vTarget, vPreview);

        var iNextLevel = Growth.FindLevelWithHigherStats(vPreview);
        m_vNextRise.Text = iNextLevel == null ? "" : Localization.Format("text_key_smith_next_rise", iNextLevel);
    }

    /// <summary>Shows the level of the preview, and its experience towards the next level.</summary>
    private void ResetGrowValue(KQ_GearItem vPreview)
    {
        var lNeeded = Growth.GetExperienceForNextLevel(vPreview);
        var hasNextLevel = lNeeded > 0;
        m_vItemEXP.Value = hasNextLevel ? (float)vPreview.a_lEXP / lNeeded : 0;

        var lPercent = hasNextLevel ? vPreview.a_lEXP * 100 / lNeeded : 0;
        m_vItemEXPText.Text = Growth.CanGrow(vPreview) ? $"{lPercent}%" : Localization.Get("text_key_ui_max");
        ResetFormatKEY(m_vItemLVText, "text_key_ui_format_level", vPreview.a_iUpgrade);
    }

    /// <summary>Shows the guild's bonuses, or suggests to join a guild.</summary>
    private void ResetBonusLabels()
    {
        m_vGuildTerriPersonalRewardLabel.Owner.SetActive(Account.a_vGuild != null);
        if (Account.a_vGuild is not { } vGuild)
        {
            ResetFormatKEY(m_vGuildBonusLabel, "text_key_ui_item_grow_nojoin_guild");
            return;
        }

        // The bar that the level-up fills has another colour for members of a guild.
        m_vSliderSprite.Colour = m_vSliderColor;
        ShowGuildBonuses(vGuild);
    }

    /// <summary>
    /// Shows how much more experience the item gets, in percent. One bonus comes from the guild's skill for this kind
    /// of item, the other one from the player's rank in the last territory war.
    /// </summary>
    private void ShowGuildBonuses(KQ_Guild vGuild)
    {
        // The text names the skill for this kind of item. It only says "Guild skill" if there is none, or if the
        // service has not sent all skills.
        var hasAllSkills = vGuild.a_vSKILLs.Length >= GuildBonusKeys.Count;
        var strSkillKEY = hasAllSkills ? GuildBonusKeys.ElementAtOrDefault((int)Tab) : null;
        ResetFormatKEY(
            m_vGuildBonusLabel,
            strSkillKEY ?? "text_key_ui_format_guild_bonus_upgrade_05",
            (int)Bonus.Skill
        );
        ResetFormatKEY(
            m_vGuildTerriPersonalRewardLabel,
            "text_key_ui_weekly_terri_personal_reward",
            (int)Bonus.Territory
        );
    }

    private void SetResultPopup()
    {
        KQ_InventoryUI.Current?.OnItemResultPopup(
            m_vResultOriginItem,
            m_vItem,
            bMixCheck: true,
            KQ_InventoryUI.KQ_PopupDetailType.result
        );
        KQ_InventoryUI.Current?.ShowItemResult();
    }
}
