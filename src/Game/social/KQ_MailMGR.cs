namespace Orvane.Game;

/// <summary>The account's mailbox.</summary>
public partial class KQ_MailMGR : KQ_Manager
{
    private readonly List<KQ_Mail> m_vMail = [];

    public static KQ_MailMGR a_inst => KQ_SingletonOBJ<KQ_MailMGR>.a_inst;

    /// <summary>Earliest expiry first.</summary>
    public List<KQ_Mail> a_vMail => m_vMail;

    public bool a_bNewMail { get; set; }

    /// <summary>The resources that the last collection of mail brought.</summary>
    public OrderedDictionary<KQ_ResourceType, long> a_dicResultResources { get; } = [];

    /// <summary>The serials of the items that it brought.</summary>
    public List<long> a_vResultItemGUID { get; } = [];

    public virtual void LoadMailData(JsonNode? vDATA)
    {
        m_vMail.Clear();
        m_vMail.AddRange((vDATA ?? JsonNode.Array()).Select(ReadMail).OrderBy(vMail => vMail.a_dtExpireTime));
        CheckHaveMail();
    }

    public void CheckHaveMail()
    {
        a_bNewMail = m_vMail.Count > 0;
        KQ_UIBase.a_vCurrentUI.OrNone()?.ResetMailIcon();
    }

    private static KQ_Mail ReadMail(JsonNode vRow)
    {
        var vMail = new KQ_Mail();
        vMail.FromJSON(vRow);
        return vMail;
    }
}
