namespace Orvane.Game;

/// <summary>Row for a mail in the mailbox.</summary>
public class KQ_LetterBoxListItemCtrl : KQ_SimpleComp
{
    private const int Thousand = 1000;

    // Mail that expires later than this counts as mail that never expires, and has no countdown.
    private static readonly TimeSpan MaxCountdown = TimeSpan.FromDays(3650);

    [Needed]
    public Label m_vLetterTitle = null!;

    [Needed]
    public Label m_vLetterMsg = null!;

    [Needed]
    public CountdownLabel m_vTimeLimit = null!;

    [Needed]
    public Label m_vContentQuantity = null!;

    [Needed]
    public KQ_IconCtrl m_vIconCtrl = null!;

    [Needed]
    public Label m_vButtonLocalize = null!;

    private KQ_LetterBoxCtrl? m_vMailCtrl;

    public KQ_Mail? a_vMail { get; private set; }

    /// <summary>Shows sender, text, contents and remaining time of a mail.</summary>
    public void ResetItem(KQ_Mail vMail, KQ_LetterBoxCtrl vLetterBox)
    {
        a_vMail = vMail;
        m_vMailCtrl = vLetterBox;
        m_vLetterTitle.Text = ColourTags.Escape(vMail.a_strSendNickname);
        m_vLetterMsg.Text = TextOf(vMail);
        ShowTimeLeft(vMail);
        ShowContents(vMail);
        ResetFormatKEY(m_vButtonLocalize, vMail.IsOffer ? "text_key_ui_info_confirm" : "text_key_ui_defore_accept");
    }

    private void ShowTimeLeft(KQ_Mail vMail)
    {
        m_vTimeLimit.RunUntil(vMail.a_dtExpireTime);
        var vTimeLeft = vMail.a_dtExpireTime - Account.GetServerDateNow();
        if (vTimeLeft <= MaxCountdown)
            return;

        m_vTimeLimit.Stop();
        m_vTimeLimit.Owner.Get<Label>()!.Text = Localization.Get("text_key_mail_forever");
    }

    /// <summary>
    /// Shows a picture of the contents and their amount. Large amounts of gold are shown in thousands.
    /// </summary>
    private void ShowContents(KQ_Mail vMail)
    {
        m_vIconCtrl.ShowResource(vMail.a_eResourceType, vMail.a_iShopID);
        if (vMail is { a_eResourceType: KQ_ResourceType.gold, a_iCount: >= Thousand })
            ResetFormatKEY(m_vContentQuantity, "text_key_format_damge_unit", vMail.a_iCount / Thousand);
        else
            ResetWealth(m_vContentQuantity, vMail.a_iCount);

        // Bundles contain several things, so their amount means nothing.
        m_vContentQuantity.Enabled = !IsBundle(vMail.GetShopData());
    }

    private static bool IsBundle(KQ_ShopData? vGoods)
    {
        if (vGoods == null)
            return false;

        var bIsPackage = vGoods.a_iGroupID >= 1;
        return bIsPackage || vGoods.a_eGoodsType == KQ_ShopGoodsType.UpgradeStone_bundle;
    }

    /// <summary>
    /// Collects the mail. For gold from another player, opens the popup in which the player accepts or returns it.
    /// </summary>
    public void OnClickButton()
    {
        if (a_vMail is { IsOffer: true })
            GetRecevieToPlayerInfo();
        else
            GetMailReward();
    }

    /// <summary>
    /// Collects the mail. For a bundle of upgrade stones, a popup first asks which stones the player wants, and then
    /// collects the mail itself.
    /// </summary>
    public void GetMailReward()
    {
        if (a_vMail == null)
            return;

        KQ_MailMGR.a_inst.a_iSelectID = 0;
        KQ_MailMGR.a_inst.Select(a_vMail);
        var bIsBundle = CurrentScreen?.OpenUpgradeStoneSelector(a_vMail.a_iShopID, vMission: null);
        if (bIsBundle == false)
            m_vMailCtrl.OrNull()?.Collect(onFinish: null);
    }

    public void GetRecevieToPlayerInfo() => CurrentScreen?.OpenReceiveGoldCTRL(this);

    /// <summary>Opens a popup that explains the contents of the mail.</summary>
    public void ShowRewardPopup()
    {
        if (a_vMail == null)
            return;

        var bIsBundle = a_vMail.GetShopData()?.a_eGoodsType == KQ_ShopGoodsType.UpgradeStone_bundle;
        var eType = bIsBundle ? KQ_ResourceType.upgradestone_bundle : a_vMail.a_eResourceType;
        var vPopup = CurrentScreen?.OpenRewardInfoCTRL();
        vPopup.OrNull()?.ResetLetterReward(eType, a_vMail.a_iShopID, a_vMail.a_iCount);
    }

    /// <summary>Returns the text of a mail: why it was sent, and what it contains.</summary>
    private static string TextOf(KQ_Mail vMail)
    {
        var strReason = ReasonOf(vMail);
        var strContents = ContentsOf(vMail);
        if (vMail.a_eMailType != KQ_MailType.Exchange_FeeCollect)
            return $"{strReason}\n{strContents}".Trim();

        var strFee = Localization.Format("text_key_ui_recevie_fee", vMail.Fee);
        return $"{strReason} {strContents}\n{strFee}";
    }

    /// <summary>
    /// Returns why a mail was sent. The reason is either a text key or a text that a player may have written. Such a
    /// text is escaped, and only "{0}" is replaced, so that it can contain braces.
    /// </summary>
    private static string ReasonOf(KQ_Mail vMail)
    {
        if (!Localization.Has(vMail.a_strMailType))
            return ColourTags.Escape(vMail.a_strMailType.Replace("{0}", vMail.a_strTitle));

        var strTitle = ColourTags.Escape(Localization.Get(vMail.a_strTitle));
        return Localization.Get(vMail.a_strMailType).Replace("{0}", strTitle);
    }

    /// <summary>Returns name and amount of what a mail contains.</summary>
    private static string ContentsOf(KQ_Mail vMail)
    {
        var vGoods = vMail.GetShopData();
        if (vGoods == null)
            return KQ_Mail.Describe(vMail.a_eResourceType, vMail.a_iCount);

        // If the mail contains one certain item, its title is the name of that item. In the names of other goods, {0}
        // stands for the level that the hero must have reached.
        var iHeroLevel = vGoods.a_iRank;
        var bTitleIsItemName = vGoods.a_eGoodsType == KQ_ShopGoodsType.item && Localization.Has(vMail.a_strTitle);
        var strName = bTitleIsItemName
            ? Localization.Get(vMail.a_strTitle)
            : Localization.Get(vGoods.a_strName).Replace("{0}", $"{iHeroLevel}");
        return KQ_Mail.NameWithAmount(strName, vMail.a_iCount);
    }
}
