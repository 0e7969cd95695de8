namespace Orvane.Game;

/// <summary>The marker on a node whose extra reward is still to be earned.</summary>
public class KQ_ExtraRewardCtrl : KQ_SimpleComp
{
    /// <summary>The pictures that a stage's row chooses from.</summary>
    public SceneObject?[]? m_vShowOBJECTs;

    public void ResetCTRL(KQ_ExtraRewardSTATE eRewardSTATE, KQ_StageData? vStageDATA) =>
        m_vShowOBJECTs.ShowOnly(
            eRewardSTATE == KQ_ExtraRewardSTATE.none ? vStageDATA?.a_vExtraRewardDATA?.a_iObjectIndex ?? -1 : -1
        );
}

/// <summary>Presents a reward that is the player's already: a resource, or a card to turn.</summary>
public class KQ_ExtraRewardPopupCtrl : KQ_SimpleComp
{
    [TextKey]
    private const string RewardKey = "text_key_extra_reward_format";

    public Sprite? m_vMysteryBoxICON;
    public Sprite? m_vResourceICON;
    public Sprite? m_vCardICON;

    /// <summary>The key beside the mystery box.</summary>
    public SceneObject? m_vKeyIMG;

    /// <summary>By <see cref="BUTTON_TITLE"/>.</summary>
    public LocalizedLabel?[]? m_vButtonTEXTs;

    public LocalizedLabel? m_vTitleLabel;
    public Label? m_vResultLabel;
    public Label? m_vResultCount;

    /// <summary>One button, or two.</summary>
    public SceneObject?[]? m_vButtonSETs;

    private Callback? m_vOnCenterButton;
    private Callback? m_vOnLeftButton;

    public enum BUTTON_TITLE
    {
        center,
        left,
        right,
    }

    public void ResetCTRL(string strTitleKEY, KQ_ExtraRewardTYPE eRewardType, int iRewardID, int iCount)
    {
        ResetLocalizeKEY(m_vTitleLabel, strTitleKEY);
        m_vOnCenterButton = m_vOnLeftButton = null;
        if (eRewardType == KQ_ExtraRewardTYPE.resource)
        {
            ResetResourceUI((KQ_ResourceType)iRewardID, iCount);
            return;
        }

        // The shop's catalogue may have a better name for it.
        var strName =
            eRewardType == KQ_ExtraRewardTYPE.equipment ? "text_key_extra_reward_gear" : "text_key_extra_reward_halcon";
        ResetFormatKEY(m_vResultLabel, RewardKey, new LocalizedText(strName), iCount);
        ResetCardUI(iRewardID, iCount);
    }

    public void ResetResourceUI(KQ_ResourceType eType, int iCount)
    {
        var bBox = eType == KQ_ResourceType.mysterybox_key;
        m_vButtonSETs.ShowOnly(bBox ? 1 : 0);
        m_vKeyIMG.OrNull()?.SetActive(bBox);
        ResetButtonTITLE(BUTTON_TITLE.center, m_strOkKEY);
        ResetButtonTITLE(BUTTON_TITLE.left, KQ_Constant.m_strOpenBoxBT);
        ResetButtonTITLE(BUTTON_TITLE.right, KQ_Constant.m_strSkipBoxBT);
        m_vOnLeftButton = CreateEventDelegate(
            KQ_UIBase.a_vCurrentUI,
            nameof(KQ_UIBase.SendMysteryBoxAPI),
            KQ_MysteryBoxPriceType.Key
        );
        if (KQ_ResourceData.GetData(eType) is { } vRow)
        {
            ResetFormatKEY(m_vResultLabel, RewardKey, new LocalizedText(vRow.a_strNameKey), iCount);
            m_vResourceICON.OrNull()?.SpriteName = vRow.a_strIconKey;
            (bBox ? m_vMysteryBoxICON : m_vResourceICON).OrNull()?.Owner.SetActive(true);
        }

        ResetResultCount(iCount);
    }

    public void ResetCardUI(int iGambleID, int iCount)
    {
        m_vButtonSETs.ShowOnly(0);
        m_vOnCenterButton = CreateEventDelegate(Account, nameof(KQ_AccountCtrl.Mission_GetReward));
        ResetButtonTITLE(BUTTON_TITLE.center, KQ_Constant.m_strOpenCardBT);
        m_vCardICON.OrNull()?.Owner.SetActive(true);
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

    /// <summary>
    /// What comes up next may have a price, and the player may be putting one reward after another away.
    /// </summary>
    public void OnCenterButton()
    {
        MisclickGuard.NotePayment();
        ExecDelegate(m_vOnCenterButton);
    }

    public void OnLeftButton() => ExecDelegate(m_vOnLeftButton);
}
