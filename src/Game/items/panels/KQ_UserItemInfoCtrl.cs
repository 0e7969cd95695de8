namespace Orvane.Game;

/// <summary>
/// An item that is only looked at: another player's, or a sample. With a second panel it compares with what is worn.
/// </summary>
public class KQ_UserItemInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/ui_user_item_info";

    private const float LockedAlpha = 0.2f;

    [Needed]
    public KQ_ItemCtrl m_vItemIconCtrl = null!;

    [Needed]
    public Label m_vItemName = null!;

    /// <summary>The owner's name.</summary>
    public Label? m_vMyNameLabel;

    [Needed]
    public SheetSection m_vStats = null!;

    [Needed]
    public SheetSection m_vOptions = null!;

    /// <summary>All that tells of a weapon's skill.</summary>
    [Needed]
    public SceneObject m_vSkillSet = null!;

    [Needed]
    public LocalizedLabel m_vSkillName = null!;

    [Needed]
    public Sprite m_vSkillIcon = null!;

    /// <summary>The item book's two lines on options.</summary>
    public LocalizedLabel?[]? m_vAtlasSampleOptionDescLabel;

    /// <summary>The invitation to compare, hidden during a comparison.</summary>
    public SceneObject? m_vUserItemInfo;

    /// <summary>
    /// The panel for the player's own item; none on that panel itself, and where nothing is compared.
    /// </summary>
    public KQ_UserItemInfoCtrl? m_vMyUserInfoCtrl;

    private readonly List<(SheetRow Row, Func<KQ_GearItem, int> ValueOf)> m_vRows = [];
    private KQ_GearItem? m_vGearItem;

    public void ResetItemInfo(
        KQ_GearItem? vItem,
        string strNickName,
        KQ_GearItem? vCompare = null,
        KQ_CharacterDB? vOwner = null
    )
    {
        if (vItem?.a_vItemData is not { } vRow)
            return;

        Enable();
        m_vGearItem = vItem;
        m_vRows.Clear();
        ResetIcon(vItem, vRow, vOwner);
        ResetItemCtrl(vItem, vRow);
        ResetStat(vItem, vRow);
        ResetOption(vItem);
        ResetSkill(vItem, vRow);
        OnClickCompareItem(this);
        m_vMyNameLabel.OrNull()?.Text = m_vMyUserInfoCtrl.Exists() ? strNickName : Account.a_strNickName ?? "";
        if (vCompare != null)
            ResetCompareInfo(vItem, vCompare);
    }

    public void Enable() => Owner.SetActive(true);

    public void Close()
    {
        Owner.SetActive(false);
        m_vMyUserInfoCtrl.OrNull()?.Owner.SetActive(false);
        m_vUserItemInfo.OrNull()?.SetActive(true);
    }

    /// <param name="vCaller">None from the compare button, which then says so when nothing is worn on that
    /// part.</param>
    public void OnClickCompareItem(KQ_UserItemInfoCtrl? vCaller)
    {
        if (!m_vMyUserInfoCtrl.Exists() || m_vGearItem?.a_vItemData is not { } vRow)
            return;

        if (Account.GetCharacterDB()?.GetGearItem(vRow.a_eEquipPartID) is { } vWorn)
        {
            m_vMyUserInfoCtrl.ResetItemInfo(vWorn, "", m_vGearItem, Account.GetCharacterDB());
            ResetCompareInfo(m_vGearItem, vWorn);
            m_vUserItemInfo.OrNull()?.SetActive(false);
            return;
        }

        ResetDefaultArrow();
        if (!vCaller.Exists() && CurrentScreen is { } vScreen)
            vScreen.ShowMessage(Localization.Get("text_key_ui_fail_equip_item_info"));
    }

    public void ResetCompareInfo(KQ_GearItem vCurrent, KQ_GearItem vTarget)
    {
        foreach (var (vRow, onValueOf) in m_vRows)
            vRow.ShowArrow((long)onValueOf(vCurrent) - onValueOf(vTarget));
    }

    /// <summary>For the item book's samples, whose options are only a promise.</summary>
    public void ActiveOptionLabel(bool bActive)
    {
        m_vItemIconCtrl.ResetSampleOptionLabel(KQ_ItemAtlasUI.a_eAtlasType == KQ_AtlasType.basic ? null : "?");
        m_vItemIconCtrl.UpdateOptionLabel(bActive);
    }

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

    private void ResetIcon(KQ_GearItem vItem, KQ_ItemData vRow, KQ_CharacterDB? vOwner)
    {
        m_vItemIconCtrl.a_eUIType = KQ_EventUIType.detailinfo;
        m_vItemIconCtrl.ResetITEM(vItem, KQ_InventoryIconType.big);
        m_vItemIconCtrl
            .m_vItemUpgradeBG.OrNull()
            ?.Colour = Colour.FromRgba(vItem.a_iTranscendence < 1 ? KQ_ItemCtrl.m_uBookCLR : KQ_ItemCtrl.m_uNotBookCLR);
        m_vItemIconCtrl
            .m_vAncientElementEffect.OrNull()
            ?.SetActive(vOwner?.a_vAncientForce?.a_iSetGroupID == vRow.a_iSetGroup);
    }

    private void ResetItemCtrl(KQ_GearItem vItem, KQ_ItemData vRow)
    {
        m_vItemName.Text = KQ_UIBase.NameWithStep(vItem);
        m_vItemName.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetGradeColor(vItem.a_eGrade));
    }

    private void ResetStat(KQ_GearItem vItem, KQ_ItemData vRow)
    {
        m_vStats.Clear();
        int iOpen = KQ_ItemGradeData.GetItemGradeData(vItem.a_eGrade)?.a_iStatCount ?? int.MaxValue;
        foreach (var (i, eStat) in vRow.a_vUseSTATs.Index().Where(vEntry => KQ_FormulaDB.IsStat(vEntry.Item)))
        {
            var vLine = m_vStats.Add(i < iOpen ? KQ_FormulaData.GetStatIcon(eStat) : "mark_lock");
            vLine.Show(eStat, i < iOpen ? vItem.GetPureSTAT(eStat) : null);
            if (i >= iOpen)
                vLine.m_vName.Colour = vLine.m_vValue.Colour with { A = LockedAlpha };

            m_vRows.Add((vLine, vOf => vOf.GetPureSTAT(eStat)));
        }
    }

    private void ResetOption(KQ_GearItem vItem)
    {
        m_vOptions.Clear();
        foreach (var (eStat, vOption) in vItem.a_dicItemOptions)
        {
            var vLine = m_vOptions.AddOption(
                eStat,
                vOption.GetSTAT(eStat),
                vOption.a_fOptionRating,
                m_vItemIconCtrl.m_vItemOptionClrs
            );
            m_vRows.Add((vLine, vOf => vOf.a_dicItemOptions.GetValueOrDefault(eStat)?.GetSTAT(eStat) ?? 0));
        }
    }

    private void ResetSkill(KQ_GearItem vItem, KQ_ItemData vRow)
    {
        var vSkill = vRow.a_eEquipPartID == KQ_EquipPart.weapon ? vItem.a_vItemSkill?.a_vCharSkillData : null;
        m_vSkillSet.SetActive(vSkill != null);
        m_vSkillIcon.SpriteName = vSkill?.a_strIconSprite;
        ResetLocalizeKEY(m_vSkillName, vSkill?.a_strNameKey);
    }

    /// <summary>Nothing is worn on that part, so all of it would be a gain.</summary>
    private void ResetDefaultArrow() => m_vRows.ForEach(vEntry => vEntry.Row.ShowArrow(1));
}
