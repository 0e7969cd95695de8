namespace Orvane.Game;

/// <summary>
/// Kinds of mail. From 100 on, a mail contains gold from another player. FeeCollect means that the receiver pays the
/// fee, FeePayment that the sender has paid it. Return means that the receiver has returned the gold.
/// </summary>
public enum KQ_MailType
{
    coupon = 0,
    event_mail = 1,
    archive = 2,
    letter = 3,
    present = 4,
    Exchange_FeeCollect = 100,
    Exchange_FeePayment = 101,
    Exchange_Return_FeeCollect = 102,
    Exchange_Return_FeePayment = 103,
}

/// <summary>
/// Messages of the hint at the mail button: about a reward for a new level, about a package, or about both.
/// </summary>
public enum KQ_MailPreviewMsgType
{
    None,
    Event,
    Package,
    Complex,
}

/// <summary>A mail and what it contains.</summary>
[OptionalColumns("Mail Check Time", "Item Receive Time")]
public sealed class KQ_Mail
{
    public long a_lGUID { get; set; }

    /// <summary>Account of the sender. 0 for mail from the game.</summary>
    public long a_lSendAccountNo { get; set; }

    public string a_strSendNickname
    {
        get => a_lSendAccountNo == 0 ? Localization.Get("text_key_ui_game_master") : field;
        set;
    } = "";

    public KQ_MailType a_eMailType { get; set; }

    /// <summary>Why the mail was sent: a text key, or a text with "{0}" for the title.</summary>
    public string a_strMailType { get; set; } = "";

    public string a_strTitle { get; set; } = "";

    public string a_strMessage { get; set; } = "";

    public DateTime a_dtExpireTime { get; set; }

    public KQ_ResourceType a_eResourceType { get; set; } = KQ_ResourceType.count;

    public int a_iShopID { get; set; }

    public int a_iCount { get; set; }

    public DateTime a_dtCheckTime { get; set; }

    public DateTime a_dtReceiveTime { get; set; }

    /// <summary>True if the mail contains gold that the player has to accept or return.</summary>
    public bool IsOffer => a_eMailType is KQ_MailType.Exchange_FeeCollect or KQ_MailType.Exchange_FeePayment;

    /// <summary>Odin that the player pays to accept the gold in this mail.</summary>
    public long Fee => a_eMailType == KQ_MailType.Exchange_FeeCollect ? FeeFor(a_iCount) : 0;

    /// <summary>Players can only send multiples of this amount of gold.</summary>
    public static int GoldStep => Math.Max(1, (int)KQ_FormulaData.GetSendGoldValue(KQ_SendGoldParamType.SG_Min));

    /// <summary>Most gold that a player can send at once, as a multiple of <see cref="GoldStep"/>.</summary>
    public static int MaxGoldSteps =>
        Math.Max(1, (int)(KQ_FormulaData.GetSendGoldValue(KQ_SendGoldParamType.SG_Max) / GoldStep));

    /// <summary>Returns the odin that it costs to send an amount of gold.</summary>
    public static long FeeFor(long lGold) =>
        lGold / GoldStep * (int)KQ_FormulaData.GetSendGoldValue(KQ_SendGoldParamType.SG_Fee);

    /// <summary>
    /// Returns the amount and name of a resource, such as "500 gold". Returns an empty text if the game has no such
    /// resource.
    /// </summary>
    public static string Describe(KQ_ResourceType eType, long lAmount)
    {
        switch (eType)
        {
            case KQ_ResourceType.gold:
                return Localization.Format("text_key_ui_format_accpet_gold", lAmount);
            case KQ_ResourceType.odin:
                return Localization.Format("text_key_ui_format_accpet_odin", lAmount);
            case KQ_ResourceType.adv_point:
                return Localization.Format("text_key_ui_format_accpet_life", lAmount);
            default:
                var strKEY = KQ_ResourceData.GetNameKeyData(eType);
                return string.IsNullOrEmpty(strKEY) ? "" : NameWithAmount(Localization.Get(strKEY), lAmount);
        }
    }

    public static string NameWithAmount(string strName, long lAmount) =>
        Localization.Format("text_key_ui_format_accpet_item", strName, lAmount);

    public KQ_ResourceData? GetResourceData() =>
        a_eResourceType == KQ_ResourceType.item ? null : KQ_ResourceData.GetData(a_eResourceType);

    public KQ_ShopData? GetShopData() => a_iShopID > 0 ? KQ_ShopMGR.a_inst.GetShopData(a_iShopID) : null;

    /// <summary>Reads a mail from a reply of the service.</summary>
    public void FromJSON(JsonNode vDATA)
    {
        a_lGUID = KQ_JSONCtrl.GetLONG(vDATA, "GUID");
        a_lSendAccountNo = KQ_JSONCtrl.GetLONG(vDATA, "Send AccountNo");
        a_strSendNickname = KQ_JSONCtrl.Get(vDATA, "Send Nickname", "");
        a_eMailType = (KQ_MailType)KQ_JSONCtrl.GetBYTE(vDATA, "Mail Type");
        a_strMailType = KQ_JSONCtrl.Get(vDATA, "Mail Type Name", "");
        a_strTitle = KQ_JSONCtrl.Get(vDATA, "Title", "");
        a_strMessage = KQ_JSONCtrl.Get(vDATA, "Message", "");

        // Mail without a date never expires: bDefaultMax reads a missing date as the latest possible one.
        a_dtExpireTime = KQ_JSONCtrl.GetDateTime(vDATA, "Expire Time", bDefaultMax: true);
        a_eResourceType = (KQ_ResourceType)KQ_JSONCtrl.GetINT(vDATA, "Resource ID");
        a_iShopID = KQ_JSONCtrl.GetINT(vDATA, "Shop ID");
        a_iCount = KQ_JSONCtrl.GetINT(vDATA, "Count");
        a_dtCheckTime = KQ_JSONCtrl.GetDateTime(vDATA, "Mail Check Time", bDefaultMax: true);
        a_dtReceiveTime = KQ_JSONCtrl.GetDateTime(vDATA, "Item Receive Time", bDefaultMax: true);
    }
}
