namespace Orvane.Game;

/// <summary>A player in a list whose hero is loaded with a second request.</summary>
public interface IGuildHeroOwner
{
    long AccountNo { get; }

    KQ_GuildCharInfo? a_vCharInfo { set; }
}

/// <summary>Class and experience of a guild member's hero.</summary>
public sealed class KQ_GuildCharInfo : IGuildRow
{
    public const string m_strMemberIDKEY = "Member ID";
    public const string m_strExpKEY = "Exp";
    public const string m_strClassIDKEY = "Class ID";

    public long a_lMemberID { get; set; }
    public long a_lExp { get; set; }
    public KQ_ClassType a_eClassType { get; set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_lMemberID = KQ_JSONCtrl.GetLONG(vDATA, m_strMemberIDKEY);
        a_lExp = KQ_JSONCtrl.GetLONG(vDATA, m_strExpKEY);
        a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vDATA, m_strClassIDKEY);
    }
}

/// <summary>A member of the player's own or another guild.</summary>
public sealed class KQ_GuildMember : IGuildRow, IGuildHeroOwner
{
    public const string m_strMemberIDKEY = "Member ID";
    public const string m_strMemberNameKEY = "Name";
    public const string m_strGradeKEY = "Grade";
    public const string m_strHonorKEY = "Honor";
    public const string m_strGameDBKEY = "Game DB";
    public const string m_strLoginTimeKEY = "Login Date";
    public const string m_strJoinTimeKEY = "Join Date";

    /// <summary>If the owner of a guild has been away for this many seconds, any member can become the owner.</summary>
    public const int SecondsToSuccession = 7 * 24 * 60 * 60;

    public long a_lMemberID { get; set; }
    public string a_strMemberName { get; set; } = "";
    public KQ_GuildMemberPositionType a_eMemberPosition { get; set; }
    public int a_iHonor { get; set; }
    public byte a_btGameDB { get; set; }

    /// <summary>Seconds since the player was last online. 0 while they are online.</summary>
    public int a_iLoginTime { get; set; }

    public int a_iJoinTime { get; set; }
    public KQ_GuildCharInfo? a_vCharInfo { get; set; }

    public long a_lExp => a_vCharInfo?.a_lExp ?? 0;

    public KQ_ClassType a_eClassID => a_vCharInfo?.a_eClassType ?? KQ_ClassType.none;

    long IGuildHeroOwner.AccountNo => a_lMemberID;

    public void FromJSON(JsonNode vDATA)
    {
        a_lMemberID = KQ_JSONCtrl.GetLONG(vDATA, m_strMemberIDKEY);
        a_strMemberName = KQ_JSONCtrl.Get(vDATA, m_strMemberNameKEY, "");
        a_eMemberPosition = (KQ_GuildMemberPositionType)KQ_JSONCtrl.GetBYTE(vDATA, m_strGradeKEY);
        a_iHonor = KQ_JSONCtrl.GetINT(vDATA, m_strHonorKEY);
        a_btGameDB = KQ_JSONCtrl.GetBYTE(vDATA, m_strGameDBKEY);
        a_iLoginTime = KQ_JSONCtrl.GetINT(vDATA, m_strLoginTimeKEY);
        a_iJoinTime = KQ_JSONCtrl.GetINT(vDATA, m_strJoinTimeKEY);
    }
}

/// <summary>A player who has asked to join, or a friend who can be invited.</summary>
public sealed class KQ_GuildUserDATA : IGuildRow
{
    public const string m_strUserNoKEY = "User ID";
    public const string m_strUserNameKEY = "User Name";
    public const string m_strGameDBKEY = "Game DB";
    public const string m_strLoginTimeKEY = "Login Date";

    public long a_lUserNo { get; set; }
    public string a_strUserName { get; set; } = "";
    public byte a_btGameDB { get; set; }
    public int a_iLoginTime { get; set; }
    public long a_lExp { get; set; }
    public KQ_ClassType a_eClassType { get; set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_lUserNo = KQ_JSONCtrl.GetLONG(vDATA, m_strUserNoKEY);
        a_strUserName = KQ_JSONCtrl.Get(vDATA, m_strUserNameKEY, "");
        a_btGameDB = KQ_JSONCtrl.GetBYTE(vDATA, m_strGameDBKEY);
        a_iLoginTime = KQ_JSONCtrl.GetINT(vDATA, m_strLoginTimeKEY);
    }
}
