namespace Orvane.Game;

// Popups and texts of the smithy that other screens use, too.
public partial class KQ_UIBase
{
    [TextKey]
    private const string NoReinforceKey = "text_key_ui_format1_reinforce_color0";

    /// <summary>The numbers that fly over the screen after a reinforcement.</summary>
    protected KQ_ReinforceDirectCtrl? m_vReinforceDirectCtrl;

    /// <summary>The popup in which the player chooses the element of halcons.</summary>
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

    /// <summary>Returns the reinforcement of an item, such as "+7", with tags for its colour.</summary>
    /// <param name="bRound">True for brackets: "(+7)".</param>
    public static string ResetReinforceColor(int iReinforce, bool bRound)
    {
        if (KQ_ReinforceData.GetData(iReinforce) is not { } vRow)
            return Localization.Format(NoReinforceKey, 0);

        var strFormatKEY = bRound ? vRow.a_strReinforceFormatKey2 : vRow.a_strReinforceFormatKey1;
        return Localization.Format(strFormatKEY, iReinforce);
    }

    /// <summary>
    /// Returns the name of an item and its reinforcement, if it has any, such as "Thornbloom Greatsword (+7)".
    /// </summary>
    public static string GetNameWithReinforcement(KQ_ItemBase vItem)
    {
        var strName = Localization.Get(vItem.a_vItemData?.a_strNameKey);
        return vItem.a_iReinforce > 0 ? $"{strName} {ResetReinforceColor(vItem.a_iReinforce, bRound: true)}" : strName;
    }

    /// <summary>
    /// Lets the player choose the element of the halcons that they buy or have earned. Returns false, and keeps an open
    /// popup, if the goods are something else.
    /// </summary>
    /// <param name="vMission">The mission whose reward the player claims, or null.</param>
    public bool OpenUpgradeStoneSelector(int iShopID, KQ_MissionCtrl? vMission)
    {
        if (FindGoods(iShopID, KQ_ShopGoodsType.UpgradeStone_bundle) is not { } vGoods)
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
