namespace Orvane.Game;

/// <summary>The player's mail, and the results of the last mail that they have collected.</summary>
public partial class KQ_MailMGR : KQ_Manager
{
    // From this number of items on, a message names only the first one.
    private const int MinItemsForSummary = 3;

    private readonly List<KQ_Mail> m_vMail = [];
    private bool m_bNewMail;

    public static KQ_MailMGR a_inst => KQ_SingletonOBJ<KQ_MailMGR>.a_inst;

    /// <summary>All mail. The mail that expires first comes first.</summary>
    public List<KQ_Mail> a_vMail => m_vMail;

    /// <summary>
    /// True if there is mail. Setting this also means that new mail has arrived, so that an open mailbox loads it.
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

    /// <summary>Increases when new mail has arrived.</summary>
    public int a_iArrivals { get; private set; }

    /// <summary>Resources in the mail that was collected last.</summary>
    public OrderedDictionary<KQ_ResourceType, long> a_dicResultResources { get; } = [];

    /// <summary>Serial numbers of the items in the mail that was collected last.</summary>
    public List<long> a_vResultItemGUID { get; } = [];

    /// <summary>The mails that were collected last.</summary>
    public List<long> a_vResultMailGUID { get; } = [];

    /// <summary>Reason why some of the selected mails could not be collected. Empty if all were collected.</summary>
    public string a_strRefusal { get; set; } = "";

    /// <summary>Message about the contents of the mail that was collected last.</summary>
    public string a_strResultMSG { get; private set; } = "";

    /// <summary>The mails that the next call collects.</summary>
    public List<long> a_lSelectedGUIDs { get; } = [];

    /// <summary>
    /// What the player has chosen from a bundle, as an ID of the shop's table. 0 if the mail is no bundle.
    /// </summary>
    public int a_iSelectID { get; set; }

    /// <summary>Forgets what was collected last.</summary>
    public void ClearResults()
    {
        a_vResultMailGUID.Clear();
        a_dicResultResources.Clear();
        a_vResultItemGUID.Clear();
        a_strRefusal = "";
    }

    /// <summary>Selects the mails that the next call collects.</summary>
    public void Select(params IEnumerable<KQ_Mail> vMails)
    {
        a_lSelectedGUIDs.Clear();
        a_lSelectedGUIDs.AddRange(vMails.Select(vMail => vMail.a_lGUID));
    }

    public bool ContainsMail(long lGUID) => m_vMail.Exists(vMail => vMail.a_lGUID == lGUID);

    /// <summary>Removes a mail from the mailbox.</summary>
    public void DeleteMail(long lGUID)
    {
        var iRemoved = m_vMail.RemoveAll(vMail => vMail.a_lGUID == lGUID);
        if (iRemoved > 0 && m_vMail.Count == 0)
            CheckHaveMail();
    }

    /// <summary>Removes all mail that has expired.</summary>
    public void CheckMailExpire()
    {
        while (m_vMail.Count > 0 && m_vMail[0].a_dtExpireTime < Account.GetServerDateNow())
            DeleteMail(m_vMail[0].a_lGUID);
    }

    /// <summary>
    /// Writes the message about the contents of the mail that was collected last, with a line for each kind of resource
    /// and each item. If there are many items, the message would become too long. So it only names the first item and
    /// the number of the others, and no resources.
    /// </summary>
    public void ResetGetRewardApiResult()
    {
        var vItemNames = a_vResultItemGUID
            .Select(Account.GetItem)
            .OfType<KQ_ItemBase>()
            .Select(vItem => Localization.Get(vItem.a_vItemData?.a_strNameKey))
            .ToList();
        a_strResultMSG = "";
        if (vItemNames.Count >= MinItemsForSummary)
        {
            // Items that this version of the game doesn't know count as well.
            var iOtherItems = a_vResultItemGUID.Count - 1;
            a_strResultMSG = Localization.Format("text_key_ui_format_accpet_item_multi", vItemNames[0], iOtherItems);
            return;
        }

        foreach (var (eType, lAmount) in a_dicResultResources)
            AddLine(KQ_Mail.Describe(eType, lAmount));
        foreach (var strName in vItemNames)
            AddLine(KQ_Mail.NameWithAmount(strName, 1));

        void AddLine(string strLine)
        {
            if (strLine != "")
                a_strResultMSG += $"\n{strLine}";
        }
    }

    /// <summary>Replaces all mail with the rows that the service has sent.</summary>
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
