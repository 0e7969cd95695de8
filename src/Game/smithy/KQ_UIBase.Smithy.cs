namespace Orvane.Game;

public partial class KQ_UIBase
{
    [TextKey]
    private const string NoReinforceKey = "text_key_ui_format1_reinforce_color0";

    protected KQ_ReinforceDirectCtrl? m_vReinforceDirectCtrl;
    protected KQ_UpgradeStoneSelectorCtrl? m_vUpgradeStoneSelectorCTRL;

    public KQ_ReinforceDirectCtrl? a_vReinforceDirectCtrl
    {
        get => m_vReinforceDirectCtrl.OrNull();
        set => m_vReinforceDirectCtrl = value;
    }

    public KQ_UpgradeStoneSelectorCtrl? a_vUpgradeStoneSelectorCTRL
    {
        get => m_vUpgradeStoneSelectorCTRL.OrNull();
        set => m_vUpgradeStoneSelectorCTRL = value;
    }

    /// <summary>A reinforcement step in the colour of its band, as "+7" or, rounded, as "(+7)".</summary>
    public static string ResetReinforceColor(int iReinforce, bool bRound) =>
        KQ_ReinforceData.GetData(iReinforce) is { } vRow
            ? Localization.Format(bRound ? vRow.a_strReinforceFormatKey2 : vRow.a_strReinforceFormatKey1, iReinforce)
            : Localization.Format(NoReinforceKey, 0);

    /// <summary>An item's name and, if it has one, its step: "Thornbloom Greatsword (+7)".</summary>
    public static string NameWithStep(KQ_ItemBase vItem) =>
        Localization.Get(vItem.a_vItemData?.a_strNameKey)
        + (vItem.a_iReinforce > 0 ? $" {ResetReinforceColor(vItem.a_iReinforce, true)}" : "");

    /// <summary>True when it is shown. Goods of another kind leave an open selector as it is.</summary>
    public bool OpenUpgradeStoneSelector(int iShopID, KQ_MissionCtrl? vMission)
    {
        if (GoodsOfKind(iShopID, KQ_ShopGoodsType.UpgradeStone_bundle) is not { } vGoods)
            return false;

        CloseUpgradeStoneSelector();
        m_vUpgradeStoneSelectorCTRL = AddPopup<KQ_UpgradeStoneSelectorCtrl>(
            KQ_Constant.m_strUpgradeStoneSelectorPopupUI
        );
        m_vUpgradeStoneSelectorCTRL.OrNull()?.ResetCTRL(iShopID, vGoods.a_eTabType, vMission);
        return m_vUpgradeStoneSelectorCTRL.Exists();
    }

    public void CloseUpgradeStoneSelector() => ClosePopup(ref m_vUpgradeStoneSelectorCTRL);
}
