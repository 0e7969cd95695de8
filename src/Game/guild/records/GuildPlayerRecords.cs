namespace Orvane.Game;

/// <summary>A listed player whose hero comes with a second call.</summary>
public interface IGuildHeroOwner
{
    long AccountNo { get; }

    KQ_GuildCharInfo? a_vCharInfo { set; }
}

/// <summary>Class and experience of a member's hero.</summary>
public sealed class KQ_GuildCharInfo : IGuildRow
{
    public long a_lMemberID { get; set; }
    public long a_lExp { get; set; }
    public KQ_ClassType a_eClassType { get; set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_lMemberID = KQ_JSONCtrl.GetLONG(vDATA, "Member ID");
        a_lExp = KQ_JSONCtrl.GetLONG(vDATA, "Exp");
        a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vDATA, "Class ID");
    }
}

/// <summary>A member of any guild.</summary>
public sealed class KQ_GuildMember : IGuildRow, IGuildHeroOwner
{
    /// <summary>An owner who has stayed away so long may lose his guild to any member.</summary>
    public const int SecondsToSuccession = 7 * 24 * 60 * 60;

    public long a_lMemberID { get; set; }
    public string a_strMemberName { get; set; } = "";
    public KQ_GuildMemberPositionType a_eMemberPosition { get; set; }
    public int a_iHonor { get; set; }
    public byte a_btGameDB { get; set; }

    /// <summary>Seconds since he was last seen; 0 while he is online.</summary>
    public int a_iLoginTime { get; set; }

    public int a_iJoinTime { get; set; }
    public KQ_GuildCharInfo? a_vCharInfo { get; set; }

    public long a_lExp => a_vCharInfo?.a_lExp ?? 0;

    public KQ_ClassType a_eClassID => a_vCharInfo?.a_eClassType ?? KQ_ClassType.none;

    long IGuildHeroOwner.AccountNo => a_lMemberID;

    public void FromJSON(JsonNode vDATA)
    {
        a_lMemberID = KQ_JSONCtrl.GetLONG(vDATA, "Member ID");
        a_strMemberName = KQ_JSONCtrl.Get(vDATA, "Name", "");
        a_eMemberPosition = (KQ_GuildMemberPositionType)KQ_JSONCtrl.GetBYTE(vDATA, "Grade");
        a_iHonor = KQ_JSONCtrl.GetINT(vDATA, "Honor");
        a_btGameDB = KQ_JSONCtrl.GetBYTE(vDATA, "Game DB");
        a_iLoginTime = KQ_JSONCtrl.GetINT(vDATA, "Login Date");
        a_iJoinTime = KQ_JSONCtrl.GetINT(vDATA, "Join Date");
    }
}

/// <summary>A player who has asked to join, or a friend who can be invited.</summary>
public sealed class KQ_GuildUserDATA : IGuildRow
{
    public long a_lUserNo { get; set; }
    public string a_strUserName { get; set; } = "";
    public byte a_btGameDB { get; set; }
    public int a_iLoginTime { get; set; }
    public long a_lExp { get; set; }
    public KQ_ClassType a_eClassType { get; set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_lUserNo = KQ_JSONCtrl.GetLONG(vDATA, "User ID");
        a_strUserName = KQ_JSONCtrl.Get(vDATA, "User Name", "");
        a_btGameDB = KQ_JSONCtrl.GetBYTE(vDATA, "Game DB");
        a_iLoginTime = KQ_JSONCtrl.GetINT(vDATA, "Login Date");
    }
}
