namespace Orvane.Game;

/// <summary>The account's mailbox.</summary>
public partial class KQ_MailMGR : KQ_Manager
{
    private const int ItemsNamedAsOne = 3;

    private readonly List<KQ_Mail> m_vMail = [];
    private bool m_bNewMail;

    public static KQ_MailMGR a_inst => KQ_SingletonOBJ<KQ_MailMGR>.a_inst;

    /// <summary>Earliest expiry first.</summary>
    public List<KQ_Mail> a_vMail => m_vMail;

    /// <summary>
    /// The box holds mail. To write it is to tell that some has come, which an open letter box then fetches.
    /// </summary>
    public bool a_bNewMail
    {
        get => m_bNewMail;
        set
        {
            m_bNewMail = value;
            a_iArrivals++;
        }
    }

    /// <summary>How often mail has been said to have come.</summary>
    public int a_iArrivals { get; private set; }

    /// <summary>The resources that the last collection of mail brought.</summary>
    public OrderedDictionary<KQ_ResourceType, long> a_dicResultResources { get; } = [];

    /// <summary>The serials of the items that it brought.</summary>
    public List<long> a_vResultItemGUID { get; } = [];

    /// <summary>The mails that it took out of the box.</summary>
    public List<long> a_vResultMailGUID { get; } = [];

    /// <summary>Why it left some in the box; empty if it took all.</summary>
    public string a_strRefusal { get; set; } = "";

    public string a_strResultMSG { get; private set; } = "";

    /// <summary>The mails that the next collection asks for.</summary>
    public List<long> a_lSelectedGUIDs { get; } = [];

    /// <summary>The catalogue entry that was chosen of a bundle; 0 for none.</summary>
    public int a_iSelectID { get; set; }

    public void Select(params IEnumerable<KQ_Mail> vMails)
    {
        a_lSelectedGUIDs.Clear();
        a_lSelectedGUIDs.AddRange(vMails.Select(vMail => vMail.a_lGUID));
    }

    public bool ContainsMail(long lGUID) => m_vMail.Exists(vMail => vMail.a_lGUID == lGUID);

    public void DeleteMail(long lGUID)
    {
        if (m_vMail.RemoveAll(vMail => vMail.a_lGUID == lGUID) > 0 && m_vMail.Count == 0)
            CheckHaveMail();
    }

    public void CheckMailExpire()
    {
        while (m_vMail.Count > 0 && m_vMail[0].a_dtExpireTime < Account.GetServerDateNow())
            DeleteMail(m_vMail[0].a_lGUID);
    }

    /// <summary>Words what the last collection has brought.</summary>
    public void ResetGetRewardApiResult()
    {
        var vNames = a_vResultItemGUID
            .Select(Account.GetItem)
            .OfType<KQ_ItemBase>()
            .Select(vItem => Localization.Get(vItem.a_vItemData?.a_strNameKey))
            .ToList();
        var vLines = a_dicResultResources
            .Select(vGain => KQ_Mail.Describe(vGain.Key, vGain.Value))
            .Concat(vNames.Select(strName => KQ_Mail.Describe(strName, 1)));
        a_strResultMSG =
            vNames.Count >= ItemsNamedAsOne
                ? Localization.Format("text_key_ui_format_accpet_item_multi", vNames[0], a_vResultItemGUID.Count - 1)
                : string.Concat(vLines.Where(strLine => strLine != "").Select(strLine => $"\n{strLine}"));
    }

    public virtual void LoadMailData(JsonNode? vDATA)
    {
        m_vMail.Clear();
        m_vMail.AddRange((vDATA ?? JsonNode.Array()).Select(ReadMail).OrderBy(vMail => vMail.a_dtExpireTime));
        CheckHaveMail();
    }

    public void CheckHaveMail() => m_bNewMail = m_vMail.Count > 0;

    protected override void OnFrame()
    {
        base.OnFrame();
        CheckMailExpire();
    }

    private static KQ_Mail ReadMail(JsonNode vRow)
    {
        var vMail = new KQ_Mail();
        vMail.FromJSON(vRow);
        return vMail;
    }
}
