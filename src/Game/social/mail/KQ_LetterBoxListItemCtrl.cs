namespace Orvane.Game;

/// <summary>One row of the mailbox.</summary>
public class KQ_LetterBoxListItemCtrl : KQ_SimpleComp
{
    private const int Thousand = 1000;

    // Nobody needs to count down a mail that never expires.
    private static readonly TimeSpan LongestCountdown = TimeSpan.FromDays(3650);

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

    public void ResetItem(KQ_Mail vMail, KQ_LetterBoxCtrl vLetterBox)
    {
        (a_vMail, m_vMailCtrl) = (vMail, vLetterBox);
        m_vLetterTitle.Text = ColourTags.Escape(vMail.a_strSendNickname);
        m_vLetterMsg.Text =
            vMail.a_eMailType == KQ_MailType.Exchange_FeeCollect
                ? $"{HeadingOf(vMail)} {ContentsOf(vMail)}\n{Localization.Format("text_key_ui_recevie_fee", vMail.Fee)}"
                : $"{HeadingOf(vMail)}\n{ContentsOf(vMail)}".Trim();
        m_vTimeLimit.RunUntil(vMail.a_dtExpireTime);
        if (vMail.a_dtExpireTime - Account.GetServerDateNow() > LongestCountdown)
        {
            m_vTimeLimit.Stop();
            m_vTimeLimit.Owner.Get<Label>()!.Text = Localization.Get("text_key_mail_forever");
        }

        string? strExplain = null;
        m_vIconCtrl.SetResourceImage(
            vMail.a_eResourceType,
            vMail.a_iShopID,
            KQ_IconCtrl.m_iPlainPicture,
            ref strExplain
        );
        if (vMail is { a_eResourceType: KQ_ResourceType.gold, a_iCount: >= Thousand })
            ResetFormatKEY(m_vContentQuantity, "text_key_format_damge_unit", vMail.a_iCount / Thousand);
        else
            ResetWealth(m_vContentQuantity, vMail.a_iCount);
        m_vContentQuantity.Enabled =
            vMail.GetShopData() is not ({ a_iGroupID: >= 1 } or { a_eGoodsType: KQ_ShopGoodsType.UpgradeStone_bundle });
        ResetFormatKEY(m_vButtonLocalize, vMail.IsOffer ? "text_key_ui_info_confirm" : "text_key_ui_defore_accept");
    }

    public void OnClickButton()
    {
        if (a_vMail is { IsOffer: true })
            GetRecevieToPlayerInfo();
        else
            GetMailReward();
    }

    /// <summary>For a bundle the selector asks first, and collects by itself.</summary>
    public void GetMailReward()
    {
        if (a_vMail == null)
            return;

        KQ_MailMGR.a_inst.a_iSelectID = 0;
        KQ_MailMGR.a_inst.Select(a_vMail);
        if (CurrentScreen?.OpenUpgradeStoneSelector(a_vMail.a_iShopID, null) == false)
            m_vMailCtrl.OrNull()?.Collect(null);
    }

    public void GetRecevieToPlayerInfo() => CurrentScreen?.OpenReceiveGoldCTRL(this);

    public void ShowRewardPopup()
    {
        if (a_vMail == null)
            return;
        var bBundle = a_vMail.GetShopData()?.a_eGoodsType == KQ_ShopGoodsType.UpgradeStone_bundle;
        CurrentScreen
            ?.OpenRewardInfoCTRL()
            .OrNull()
            ?.ResetLetterReward(
                bBundle ? KQ_ResourceType.upgradestone_bundle : a_vMail.a_eResourceType,
                a_vMail.a_iShopID,
                a_vMail.a_iCount
            );
    }

    // A heading that is no key may be anybody's words, and is never taken for a format.
    private static string HeadingOf(KQ_Mail vMail) =>
        Localization.Has(vMail.a_strMailType)
            ? Localization
                .Get(vMail.a_strMailType)
                .Replace("{0}", ColourTags.Escape(Localization.Get(vMail.a_strTitle)))
            : ColourTags.Escape(vMail.a_strMailType.Replace("{0}", vMail.a_strTitle));

    // A mail that holds one very item has its name for a title.
    private static string ContentsOf(KQ_Mail vMail) =>
        vMail.GetShopData() is not { } vGoods
            ? KQ_Mail.Describe(vMail.a_eResourceType, vMail.a_iCount)
            : KQ_Mail.Describe(
                vGoods.a_eGoodsType == KQ_ShopGoodsType.item && Localization.Has(vMail.a_strTitle)
                    ? Localization.Get(vMail.a_strTitle)
                    : Localization.Get(vGoods.a_strName).Replace("{0}", $"{vGoods.a_iRank}"),
                vMail.a_iCount
            );
}
