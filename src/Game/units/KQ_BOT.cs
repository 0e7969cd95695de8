/*
 * Holds the values that describe one bot in plain fields, each with a property that reads and
 * writes the same field without checks or side effects. An instance is filled through the long
 * constructor, or created empty and assigned member by member. The copy constructor passes its
 * source's values to the long one, so a new value that copies should keep must be added to the
 * field list, the long constructor and that call.
 */
namespace Orvane.Game;

/// <summary>
/// Data from which a stage creates a hero that this client's AI plays, such as an opponent in the arena or a mercenary.
/// </summary>
public class KQ_BOT
{
    /// <summary>
    /// Both the array and its entries can be null, so a reader has to check the two separately. The
    /// same holds for the skills, costumes and ancients.
    /// </summary>
    public KQ_GearItem?[]? m_vBotITEMs;
    public KQ_CharSkillBase?[]? m_vBOTSKILLs;
    public KQ_CostumeItem?[]? m_vBOTCOSTUMEs;
    public long m_lBotExp;
    public KQ_GearSetType m_eGearSet;
    public KQ_ClassType m_eBotClassType;
    public string m_strBotNickName = "";
    public Vector3 m_vPosition;
    public Vector3 m_vRotation;
    /// <summary>
    /// This default, like those of the names and the guild symbol, lasts only with the
    /// parameterless constructor, because the long one overwrites it with its argument.
    /// </summary>
    public KQ_RelationType m_eRelationType = KQ_RelationType.none;
    public float m_fRange;
    public string m_strGuildName = "";
    public int m_iGuildSymbolID = KQ_GuildListBase.NoSymbol;
    public KQ_AncientForce?[]? m_vANCIENTs;
    /// <summary>
    /// No constructor takes this number. It stays 0 until it is assigned, which also has to be done
    /// again after copying a bot.
    /// </summary>
    public long m_lAccNo;

    public KQ_GearItem?[]? a_vBotITEMs
    {
        get => m_vBotITEMs;
        set => m_vBotITEMs = value;
    }
    public KQ_CharSkillBase?[]? a_vBOTSKILLs
    {
        get => m_vBOTSKILLs;
        set => m_vBOTSKILLs = value;
    }
    public KQ_CostumeItem?[]? a_vBOTCOSTUMEs
    {
        get => m_vBOTCOSTUMEs;
        set => m_vBOTCOSTUMEs = value;
    }
    public long a_lBotExp
    {
        get => m_lBotExp;
        set => m_lBotExp = value;
    }
    public KQ_GearSetType a_eGearSet
    {
        get => m_eGearSet;
        set => m_eGearSet = value;
    }
    public KQ_ClassType a_eBotClassType
    {
        get => m_eBotClassType;
        set => m_eBotClassType = value;
    }
    public string a_strBotNickName
    {
        get => m_strBotNickName;
        set => m_strBotNickName = value;
    }
    public Vector3 a_vPosition
    {
        get => m_vPosition;
        set => m_vPosition = value;
    }
    public Vector3 a_vRotation
    {
        get => m_vRotation;
        set => m_vRotation = value;
    }
    public KQ_RelationType a_eRelationType
    {
        get => m_eRelationType;
        set => m_eRelationType = value;
    }
    public float a_fRange
    {
        get => m_fRange;
        set => m_fRange = value;
    }
    public string a_strGuildName
    {
        get => m_strGuildName;
        set => m_strGuildName = value;
    }
    public int a_iGuildSymbolID
    {
        get => m_iGuildSymbolID;
        set => m_iGuildSymbolID = value;
    }
    public KQ_AncientForce?[]? a_vANCIENTs
    {
        get => m_vANCIENTs;
        set => m_vANCIENTs = value;
    }
    public long a_lAccNo
    {
        get => m_lAccNo;
        set => m_lAccNo = value;
    }

    public KQ_BOT() { }

    /// <summary>
    /// Position and rotation have the same type and are adjacent, so swapped arguments still
    /// compile. The same goes for the nickname and the guild name.
    /// </summary>
    public KQ_BOT(
        KQ_GearItem?[]? vBotITEMs,
        KQ_CharSkillBase?[]? vBOTSKILLs,
        KQ_CostumeItem?[]? vBOTCOSTUMEs,
        KQ_AncientForce?[]? vANCIENTs,
        long lBotExp,
        KQ_GearSetType eGearSet,
        KQ_ClassType eBotClassType,
        string strBotNickName,
        Vector3 vPosition,
        Vector3 vRotation,
        KQ_RelationType eRelationType,
        float fRange,
        string strGuildName,
        int iGuildSymbolID
    )
    {
        // Only the array references are stored here. If the caller later replaces an entry in its
        // array, this bot changes too.
        m_vBotITEMs = vBotITEMs;
        m_vBOTSKILLs = vBOTSKILLs;
        m_vBOTCOSTUMEs = vBOTCOSTUMEs;
        m_vANCIENTs = vANCIENTs;
        m_lBotExp = lBotExp;
        m_eGearSet = eGearSet;
        m_eBotClassType = eBotClassType;
        m_strBotNickName = strBotNickName;
        m_vPosition = vPosition;
        m_vRotation = vRotation;
        m_eRelationType = eRelationType;
        m_fRange = fRange;
        m_strGuildName = strGuildName;
        m_iGuildSymbolID = iGuildSymbolID;
    }

    /// <summary>Copies another bot. Both share their items and skills. The copy has no account number.</summary>
    public KQ_BOT(KQ_BOT vOther)
        : this(
            vOther.m_vBotITEMs,
            vOther.m_vBOTSKILLs,
            vOther.m_vBOTCOSTUMEs,
            vOther.m_vANCIENTs,
            vOther.m_lBotExp,
            vOther.m_eGearSet,
            vOther.m_eBotClassType,
            vOther.m_strBotNickName,
            vOther.m_vPosition,
            vOther.m_vRotation,
            vOther.m_eRelationType,
            vOther.m_fRange,
            vOther.m_strGuildName,
            vOther.m_iGuildSymbolID
        ) { }
}
