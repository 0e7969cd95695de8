namespace Orvane.Game;

/// <summary>Marker on a stage of the world map that still gives an extra reward.</summary>
public class KQ_ExtraRewardCtrl : KQ_SimpleComp
{
    /// <summary>Pictures of the rewards. The stage's row says which one is shown.</summary>
    public SceneObject?[]? m_vShowOBJECTs;

    /// <summary>Shows the picture of the reward, unless the hero has already earned it.</summary>
    public void ResetCTRL(KQ_ExtraRewardSTATE eRewardSTATE, KQ_StageData? vStageDATA)
    {
        var isEarned = eRewardSTATE != KQ_ExtraRewardSTATE.none;
        var iPicture = isEarned ? null : vStageDATA?.a_vExtraRewardDATA?.a_iObjectIndex;
        m_vShowOBJECTs.ShowOnly(iPicture);
    }
}

/// <summary>
/// Popup that shows an extra reward after the service has paid it. Some rewards can be opened at once: a card or a
/// mystery box.
/// </summary>
public class KQ_ExtraRewardPopupCtrl : KQ_SimpleComp
{
    [TextKey]
    private const string RewardKey = "text_key_extra_reward_format";

    public Sprite? m_vMysteryBoxICON;
    public Sprite? m_vResourceICON;
    public Sprite? m_vCardICON;

    /// <summary>Picture of a key beside the mystery box.</summary>
    public SceneObject? m_vKeyIMG;

    /// <summary>Texts of the buttons. The index is a <see cref="BUTTON_TITLE"/>.</summary>
    public LocalizedLabel?[]? m_vButtonTEXTs;

    public LocalizedLabel? m_vTitleLabel;
    public Label? m_vResultLabel;
    public Label? m_vResultCount;

    /// <summary>Sets of buttons, of which one is shown. The index is a <see cref="BUTTON_SET"/>.</summary>
    public SceneObject?[]? m_vButtonSETs;

    private Callback? m_vOnCenterButton;
    private Callback? m_vOnLeftButton;

    /// <summary>Sets with a single button, and with two.</summary>
    public enum BUTTON_SET
    {
        one,
        two,
    }

    /// <summary>Buttons of the popup. The center one is the single button.</summary>
    public enum BUTTON_TITLE
    {
        center,
        left,
        right,
    }

    /// <summary>Shows what the player has earned: a resource, or a card that contains items.</summary>
    /// <param name="iRewardID">
    /// For a resource its <see cref="KQ_ResourceType"/>. For a card the id of the random draw that decides what the
    /// card contains.
    /// </param>
    public void ResetCTRL(string strTitleKEY, KQ_ExtraRewardTYPE eRewardType, int iRewardID, int iCount)
    {
        ResetLocalizeKEY(m_vTitleLabel, strTitleKEY);
        m_vOnCenterButton = null;
        m_vOnLeftButton = null;
        if (eRewardType == KQ_ExtraRewardTYPE.resource)
        {
            ResetResourceUI((KQ_ResourceType)iRewardID, iCount);
            return;
        }

        // A card contains gear or halcons, the stones that upgrade gear. ResetCardUI replaces this general name if the
        // card has one of its own.
        var strNameKey =
            eRewardType == KQ_ExtraRewardTYPE.equipment ? "text_key_extra_reward_gear" : "text_key_extra_reward_halcon";
        ResetFormatKEY(m_vResultLabel, RewardKey, new LocalizedText(strNameKey), iCount);
        ResetCardUI(iRewardID, iCount);
    }

    /// <summary>Shows a resource. With keys of the mystery box, the player can open the box at once.</summary>
    public void ResetResourceUI(KQ_ResourceType eType, int iCount)
    {
        ResetFormatKEY(m_vResultLabel, RewardKey, new LocalizedText(KQ_ResourceData.GetNameKeyData(eType)), iCount);
        ResetResultCount(iCount);
        if (eType == KQ_ResourceType.mysterybox_key)
        {
            OfferToOpenBox();
            return;
        }

        m_vButtonSETs.ShowOnly((int)BUTTON_SET.one);
        ResetButtonTITLE(BUTTON_TITLE.center, m_strOkKEY);
        m_vResourceICON.OrNull()?.SpriteName = KQ_ResourceData.GetIconKeyData(eType);
        m_vResourceICON.OrNull()?.Owner.SetActive(true);
    }

    private void OfferToOpenBox()
    {
        m_vButtonSETs.ShowOnly((int)BUTTON_SET.two);
        m_vKeyIMG.OrNull()?.SetActive(true);
        m_vMysteryBoxICON.OrNull()?.Owner.SetActive(true);
        ResetButtonTITLE(BUTTON_TITLE.left, KQ_Constant.m_strOpenBoxBT);
        m_vOnLeftButton = CreateEventDelegate(
            KQ_UIBase.a_vCurrentUI,
            nameof(KQ_UIBase.SendMysteryBoxAPI),
            KQ_MysteryBoxPriceType.Key
        );

        // The right button has no callback, because it only closes the window.
        ResetButtonTITLE(BUTTON_TITLE.right, KQ_Constant.m_strSkipBoxBT);
    }

    /// <summary>Shows a card that contains items, which the player can turn at once.</summary>
    public void ResetCardUI(int iGambleID, int iCount)
    {
        m_vButtonSETs.ShowOnly((int)BUTTON_SET.one);
        ResetButtonTITLE(BUTTON_TITLE.center, KQ_Constant.m_strOpenCardBT);

        // The account already has the reward. Mission_GetReward only opens the window in which the player turns the
        // card.
        m_vOnCenterButton = CreateEventDelegate(Account, nameof(KQ_AccountCtrl.Mission_GetReward));
        m_vCardICON.OrNull()?.Owner.SetActive(true);

        // Cards that are also sent by mail have a name and a picture in the shop's table. All others keep the general
        // name that ResetCTRL has shown.
        if (KQ_ShopMGR.a_inst.GetShopDataByGambleID(KQ_ShopTabType.archive_mail, iGambleID) is { } vGoods)
        {
            ResetFormatKEY(m_vResultLabel, RewardKey, new LocalizedText(vGoods.a_strName), iCount);
            m_vCardICON.OrNull()?.SpriteName = vGoods.a_strIcon;
        }

        ResetResultCount(iCount);
    }

    public void ResetButtonTITLE(BUTTON_TITLE eTITLE, string strTextKEY) =>
        ResetLocalizeKEY(m_vButtonTEXTs.At((int)eTITLE), strTextKEY);

    public void ResetResultCount(int iCount) => ResetWealth(m_vResultCount, iCount);

    /// <summary>Turns the card, if the reward is one.</summary>
    public void OnCenterButton() => ExecDelegate(m_vOnCenterButton);

    /// <summary>Opens the mystery box.</summary>
    public void OnLeftButton() => ExecDelegate(m_vOnLeftButton);
}
