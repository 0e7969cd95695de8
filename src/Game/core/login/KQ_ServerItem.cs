namespace Orvane.Game;

/// <summary>A server of the server list.</summary>
public class KQ_ServerItem
{
    public const string m_strIDKEY = "ID";
    public const string m_strTypeKEY = "Type";
    public const string m_strNameKEY = "Name";
    public const string m_strURLKEY = "URL";
    public const string m_strNewKEY = "New";
    public const string m_strHasNickKEY = "HasNick";
    public const string m_strConditionKEY = "Condition";
    public const string m_strConditionColorKEY = "ConditionColor";
    public const string m_strStatusCodeKEY = "StatusCode";
    public const string m_strMagnificationKEY = "Magnification";
    public const string m_strRateKEY = "Rate";

    public int a_iID { get; private set; }

    public byte a_btType { get; private set; }

    public string a_strNameKey { get; private set; } = "";

    public string a_strURL { get; private set; } = "";

    public bool a_bNew { get; private set; }

    /// <summary>True if the player has a nickname on this server, and so has played there before.</summary>
    public bool a_bHasNick { get; private set; }

    public string a_strConditionKey { get; private set; } = "";

    /// <summary>The colour of the condition as six hexadecimal digits: RRGGBB.</summary>
    public string a_strConditionColor { get; private set; } = "";

    /// <summary>0 if the server is closed. A higher number sends more new players there.</summary>
    public int a_iStatusCode { get; private set; }

    public int a_iMagnification { get; private set; }

    public int a_iRate { get; private set; }

    public bool IsClosed => a_iStatusCode == 0;

    /// <summary>How often a new player gets this server, compared with the weights of the other servers.</summary>
    public int Weight => a_iStatusCode >= 1 ? a_iRate + a_iStatusCode * a_iMagnification : 0;

    /// <summary>Reads a row of the server list.</summary>
    public virtual void FromJSON(JsonNode vDATA)
    {
        a_iID = KQ_JSONCtrl.GetINT(vDATA, m_strIDKEY);
        a_btType = KQ_JSONCtrl.GetBYTE(vDATA, m_strTypeKEY);
        a_strNameKey = KQ_JSONCtrl.Get(vDATA, m_strNameKEY, "");
        a_strURL = KQ_JSONCtrl.Get(vDATA, m_strURLKEY, "");
        a_bNew = KQ_JSONCtrl.GetBYTE(vDATA, m_strNewKEY) == 1;
        a_bHasNick = KQ_JSONCtrl.GetBYTE(vDATA, m_strHasNickKEY) == 1;
        a_strConditionKey = KQ_JSONCtrl.Get(vDATA, m_strConditionKEY, "");
        a_strConditionColor = KQ_JSONCtrl.Get(vDATA, m_strConditionColorKEY, "");

        // From these three numbers follows how many new players get this server.
        a_iStatusCode = KQ_JSONCtrl.GetINT(vDATA, m_strStatusCodeKEY);
        a_iMagnification = KQ_JSONCtrl.GetINT(vDATA, m_strMagnificationKEY);
        a_iRate = KQ_JSONCtrl.GetINT(vDATA, m_strRateKEY);
    }
}
