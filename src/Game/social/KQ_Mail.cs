namespace Orvane.Game;

/// <summary>The kind of a mail; from 100 on it carries gold between players.</summary>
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

/// <summary>One mail with what is attached to it.</summary>
public sealed class KQ_Mail
{
    public long a_lGUID { get; set; }

    /// <summary>0 for mail from the game itself.</summary>
    public long a_lSendAccountNo { get; set; }

    public string a_strSendNickname { get; set; } = "";

    public KQ_MailType a_eMailType { get; set; }

    public string a_strMailType { get; set; } = "";

    public string a_strTitle { get; set; } = "";

    public string a_strMessage { get; set; } = "";

    public DateTime a_dtExpireTime { get; set; }

    public KQ_ResourceType a_eResourceType { get; set; } = KQ_ResourceType.count;

    public int a_iShopID { get; set; }

    public int a_iCount { get; set; }

    public DateTime a_dtCheckTime { get; set; }

    public DateTime a_dtReceiveTime { get; set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_lGUID = KQ_JSONCtrl.GetLONG(vDATA, "GUID");
        a_lSendAccountNo = KQ_JSONCtrl.GetLONG(vDATA, "Send AccountNo");
        a_strSendNickname = a_lSendAccountNo != 0
            ? KQ_JSONCtrl.Get(vDATA, "Send Nickname", "")
            : Localization.Get("text_key_ui_game_master");
        a_eMailType = (KQ_MailType)KQ_JSONCtrl.GetBYTE(vDATA, "Mail Type");
        a_strMailType = KQ_JSONCtrl.Get(vDATA, "Mail Type Name", "");
        a_strTitle = KQ_JSONCtrl.Get(vDATA, "Title", "");
        a_strMessage = KQ_JSONCtrl.Get(vDATA, "Message", "");
        a_dtExpireTime = KQ_JSONCtrl.GetDateTime(vDATA, "Expire Time", true);
        a_eResourceType = (KQ_ResourceType)KQ_JSONCtrl.GetINT(vDATA, "Resource ID");
        a_iShopID = KQ_JSONCtrl.GetINT(vDATA, "Shop ID");
        a_iCount = KQ_JSONCtrl.GetINT(vDATA, "Count");
        a_dtCheckTime = KQ_JSONCtrl.GetDateTime(vDATA, "Mail Check Time", true);
        a_dtReceiveTime = KQ_JSONCtrl.GetDateTime(vDATA, "Item Receive Time", true);
    }
}
