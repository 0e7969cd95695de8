namespace Orvane.Game;

/// <summary>
/// Panel that describes an item without any button to change it: an item of another player, or a sample in the item
/// book. If the layout has a second panel, the item is compared with the one that the player has equipped.
/// </summary>
public class KQ_UserItemInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/ui_user_item_info";

    [Needed]
    public KQ_ItemCtrl m_vItemIconCtrl = null!;

    [Needed]
    public Label m_vItemName = null!;

    /// <summary>Name of the player who owns the item.</summary>
    public Label? m_vMyNameLabel;

    [Needed]
    public SheetSection m_vStats = null!;

    [Needed]
    public SheetSection m_vOptions = null!;

    /// <summary>The part that describes the skill. Only weapons have one.</summary>
    [Needed]
    public SceneObject m_vSkillSet = null!;

    [Needed]
    public LocalizedLabel m_vSkillName = null!;

    [Needed]
    public Sprite m_vSkillIcon = null!;

    /// <summary>In the item book: two lines that explain how random options are drawn.</summary>
    public LocalizedLabel?[]? m_vAtlasSampleOptionDescLabel;

    /// <summary>The button that starts a comparison. It is hidden during the comparison.</summary>
    public SceneObject? m_vUserItemInfo;

    /// <summary>
    /// The second panel, which describes the player's own item during a comparison. Null if this panel does not
    /// compare.
    /// </summary>
    public KQ_UserItemInfoCtrl? m_vMyUserInfoCtrl;

    /// <summary>
    /// The rows that a comparison marks with an arrow, each with a method that reads its value from an item.
    /// </summary>
    private readonly List<(SheetRow Row, Func<KQ_GearItem, int> GetValue)> m_vComparedRows = [];
    private KQ_GearItem? m_vGearItem;

    private SceneObject? CompareButton => m_vUserItemInfo.OrNull();

    /// <summary>
    /// Describes an item. If this panel can compare, it also opens the comparison with the player's own item.
    /// </summary>
    /// <param name="strNickName">Name of the owner. A panel that cannot compare shows the local player's name.</param>
    /// <param name="vCompare">An item to compare with, or null. Arrows then mark which values are better or
    /// worse.</param>
    /// <param name="vOwner">The hero who owns the item. Items of their ancient set are highlighted.</param>
    public void ResetItemInfo(
        KQ_GearItem? vItem,
        string strNickName,
        KQ_GearItem? vCompare = null,
        KQ_CharacterDB? vOwner = null
    )
    {
        if (vItem?.a_vItemData is not { } vItemData)
            return;

        Enable();
        m_vGearItem = vItem;
        m_vComparedRows.Clear();
        ResetIcon(vItem, vItemData, vOwner);
        ResetItemCtrl(vItem);
        ResetStat(vItem, vItemData);
        ResetOption(vItem);
        ResetSkill(vItem, vItemData);
        OnClickCompareItem(vCaller: this);
        m_vMyNameLabel.OrNull()?.Text = m_vMyUserInfoCtrl.Exists() ? strNickName : Account.a_strNickName ?? "";
        if (vCompare != null)
            ResetCompareInfo(vItem, vCompare);
    }

    public void Enable() => Owner.SetActive(true);

    public void Close()
    {
        Owner.SetActive(false);
        m_vMyUserInfoCtrl.OrNull()?.Owner.SetActive(false);
        CompareButton?.SetActive(true);
    }

    /// <summary>
    /// Opens the second panel with the item that the player has equipped on the same part, and marks the differences.
    /// </summary>
    /// <param name="vCaller">
    /// Null if the player has clicked the button, otherwise the panel that opens the comparison by itself. Only after a
    /// click, a message says if there is nothing to compare with.
    /// </param>
    public void OnClickCompareItem(KQ_UserItemInfoCtrl? vCaller)
    {
        if (!m_vMyUserInfoCtrl.Exists() || m_vGearItem?.a_vItemData is not { } vItemData)
            return;

        bool isClickedByPlayer = vCaller == null;
        var vHero = Account.GetCharacterDB();
        var vEquipped = vHero?.GetGearItem(vItemData.a_eEquipPartID);
        if (vEquipped == null)
        {
            ResetDefaultArrow();
            if (isClickedByPlayer)
                CurrentScreen?.ShowMessage(Localization.Get("text_key_ui_fail_equip_item_info"));

            return;
        }

        m_vMyUserInfoCtrl.ResetItemInfo(vEquipped, strNickName: "", vCompare: m_vGearItem, vOwner: vHero);
        ResetCompareInfo(m_vGearItem, vEquipped);
        CompareButton?.SetActive(false);
    }

    /// <summary>
    /// Marks each value with an arrow: up if the current item is better than the target, down if it is worse.
    /// </summary>
    public void ResetCompareInfo(KQ_GearItem vCurrent, KQ_GearItem vTarget)
    {
        foreach (var (vRow, onGetValue) in m_vComparedRows)
            vRow.ShowArrow((long)onGetValue(vCurrent) - onGetValue(vTarget));
    }

    /// <summary>
    /// Shows or hides the option ratings of a sample in the item book. The items of a shop package show "?", because
    /// their ratings are drawn at the purchase.
    /// </summary>
    public void ActiveOptionLabel(bool bActive)
    {
        m_vItemIconCtrl.ResetSampleOptionLabel(KQ_ItemAtlasUI.a_eAtlasType == KQ_AtlasType.basic ? null : "?");
        m_vItemIconCtrl.UpdateOptionLabel(bActive);
    }

    /// <summary>
    /// Shows the two lines that explain how options are drawn: when an item drops, or when it is bought.
    /// </summary>
    public void ResetAtlasSampleOptionLabel(KQ_AtlasType eType)
    {
        bool bPackage = eType == KQ_AtlasType.package;
        ResetLocalizeKEY(
            m_vAtlasSampleOptionDescLabel.At(0),
            bPackage ? "text_key_ui_item_option_shop_01" : "text_key_ui_item_option_01"
        );
        ResetLocalizeKEY(
            m_vAtlasSampleOptionDescLabel.At(1),
            bPackage ? "text_key_ui_item_option_shop_02" : "text_key_ui_item_option_02"
        );
    }

    /// <summary>Shows the item's picture. Transcended items have a red background behind their level.</summary>
    private void ResetIcon(KQ_GearItem vItem, KQ_ItemData vItemData, KQ_CharacterDB? vOwner)
    {
        m_vItemIconCtrl.a_eUIType = KQ_EventUIType.detailinfo;
        m_vItemIconCtrl.ResetITEM(vItem, KQ_InventoryIconType.big);

        ShowLevelBackground(isTranscended: vItem.a_iTranscendence >= 1);

        bool isOfAncientSet = vOwner?.a_vAncientForce?.a_iSetGroupID == vItemData.a_iSetGroup;
        m_vItemIconCtrl.m_vAncientElementEffect.OrNull()?.SetActive(isOfAncientSet);
    }

    private void ShowLevelBackground(bool isTranscended)
    {
        // The name of this colour comes from the item slots, where it has another meaning.
        var vRed = Colour.FromRgba(KQ_ItemCtrl.m_uNotBookCLR);
        m_vItemIconCtrl.m_vItemUpgradeBG.OrNull()?.Colour = isTranscended ? vRed : Colour.White;
    }

    /// <summary>Shows the item's name in the colour of its grade.</summary>
    private void ResetItemCtrl(KQ_GearItem vItem)
    {
        m_vItemName.Text = KQ_UIBase.GetNameWithReinforcement(vItem);
        m_vItemName.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetGradeColor(vItem.a_eGrade));
    }

    /// <summary>
    /// Lists the item's stats. Stats that need a higher grade are shown without a value, and with a lock as their icon.
    /// </summary>
    private void ResetStat(KQ_GearItem vItem, KQ_ItemData vItemData)
    {
        m_vStats.Clear();
        int iUnlockedCount = KQ_ItemGradeData.GetItemGradeData(vItem.a_eGrade)?.a_iStatCount ?? int.MaxValue;
        foreach (var (i, eStat) in vItemData.a_vUseSTATs.Index())
        {
            if (!KQ_FormulaDB.IsStat(eStat))
                continue;

            bool isUnlocked = i < iUnlockedCount;
            var vRow = m_vStats.Add(isUnlocked ? KQ_FormulaData.GetStatIcon(eStat) : "mark_lock");
            vRow.Show(eStat, isUnlocked ? vItem.GetPureSTAT(eStat) : null);
            if (!isUnlocked)
                vRow.ShowAsLocked();

            // A comparison reads the same stat of another item, and marks the row with an arrow.
            m_vComparedRows.Add((vRow, vOther => vOther.GetPureSTAT(eStat)));
        }
    }

    /// <summary>Lists the item's random options.</summary>
    private void ResetOption(KQ_GearItem vItem)
    {
        m_vOptions.Clear();
        foreach (var (eStat, vOption) in vItem.a_dicItemOptions)
        {
            var vRow = m_vOptions.AddOption(
                eStat,
                vOption.GetSTAT(eStat),
                vOption.a_fOptionRating,
                m_vItemIconCtrl.m_vItemOptionClrs
            );

            // A comparison reads the same option of another item, and marks the row with an arrow.
            m_vComparedRows.Add((vRow, vOther => GetOptionValue(vOther, eStat)));
        }
    }

    private static int GetOptionValue(KQ_GearItem vItem, KQ_StatType eStat) =>
        vItem.a_dicItemOptions.GetValueOrDefault(eStat)?.GetSTAT(eStat) ?? 0;

    private void ResetSkill(KQ_GearItem vItem, KQ_ItemData vItemData)
    {
        bool isWeapon = vItemData.a_eEquipPartID == KQ_EquipPart.weapon;
        var vSkillData = isWeapon ? vItem.a_vItemSkill?.a_vCharSkillData : null;
        m_vSkillSet.SetActive(vSkillData != null);
        m_vSkillIcon.SpriteName = vSkillData?.a_strIconSprite;
        ResetLocalizeKEY(m_vSkillName, vSkillData?.a_strNameKey);
    }

    /// <summary>Marks all values as better, because the player has nothing equipped on this part.</summary>
    private void ResetDefaultArrow()
    {
        foreach (var (vRow, _) in m_vComparedRows)
            vRow.ShowArrow(1);
    }
}
