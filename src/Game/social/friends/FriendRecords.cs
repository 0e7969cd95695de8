namespace Orvane.Game;

/// <summary>What a player does to a friendship, and what the service notifies other players of.</summary>
public enum KQ_FriendItemEventAction
{
    Req,
    Accept,
    Refuse,
    Delete,

    /// <summary>The player has got mail, from a friend or as a reward.</summary>
    Mail,

    /// <summary>The service has counted mission progress in a field that the player has already left.</summary>
    MissionProgress,
}

/// <summary>
/// Says for which list the heroes are loaded: friends, received requests (req) or sent requests (ack).
/// </summary>
public enum KQ_FriendListRequestType : byte
{
    basic,
    sns,
    req,
    ack,
    count,
}

/// <summary>
/// A friend of the player. The list of friends contains their name. Their hero is loaded later from their own game
/// database.
/// </summary>
public sealed class KQ_FriendInfo
{
    public long a_lFriendAccNo { get; set; }

    public long a_lExp { get; set; }

    public string a_strFriendName { get; set; } = "";

    public int a_iGameDB { get; set; }

    /// <summary>Seconds since the friend was last online. 0 while they are online.</summary>
    public int a_iLastLoginTime { get; set; }

    /// <summary>Seconds since the player last sent the friend a friendship point.</summary>
    public int a_iHeartSendTime { get; set; }

    public KQ_ClassType a_eClassType { get; set; }

    /// <summary>Fills all values at once. Also for players who are listed like friends without being any.</summary>
    public void Init(
        long lFriendAccNo,
        long lExp,
        string strFriendName,
        int iGameDB,
        KQ_ClassType eClassType,
        int iLastLoginTime,
        int iHeartSendTime
    )
    {
        a_lFriendAccNo = lFriendAccNo;
        a_lExp = lExp;
        a_strFriendName = strFriendName;
        a_iGameDB = iGameDB;
        a_eClassType = eClassType;
        a_iLastLoginTime = iLastLoginTime;
        a_iHeartSendTime = iHeartSendTime;
    }

    /// <summary>Reads a row of the list of friends. Experience and class are not in it and stay as they are.</summary>
    public void FromJSON(JsonNode? vDATA)
    {
        var vPlayer = KQ_FriendRequestResponse.Read(vDATA);
        if (vPlayer == null)
            return;

        Init(
            vPlayer.a_lUserID,
            a_lExp,
            vPlayer.a_strUserName,
            vPlayer.a_iGameDB,
            a_eClassType,
            vPlayer.a_iLoginDate,
            vPlayer.a_iHeartDate
        );
    }

    /// <summary>
    /// Sets the friend's hero. Returns false and changes nothing if the hero belongs to somebody else.
    /// </summary>
    public bool TryTailDATA(long lAccNo, long lExp, KQ_ClassType eClassType)
    {
        if (lAccNo != a_lFriendAccNo)
            return false;

        a_lExp = lExp;
        a_eClassType = eClassType;
        return true;
    }
}

/// <summary>Another player in any list of players: friends, requests, recommendations or search results.</summary>
[OptionalColumns("Raid Date", "Nick Name")]
public sealed class KQ_FriendRequestResponse
{
    /// <summary>Seconds that must pass before the same friend can get another friendship point.</summary>
    public const int SecondsBetweenPoints = 86_400;

    // Time when the player last sent a friendship point, in ticks.
    private long m_lPointSentTicks;

    public long a_lUserID { get; set; }

    public string a_strUserName { get; set; } = "";

    public int a_iGameDB { get; set; }

    /// <summary>Seconds since the player was last online. 0 while they are online.</summary>
    public int a_iLoginDate { get; set; }

    /// <summary>
    /// Seconds since this player was last sent a friendship point. The value grows by itself while a list shows it.
    /// </summary>
    public int a_iHeartDate
    {
        get => int.CreateSaturating((Account.GetServerDateNow().Ticks - m_lPointSentTicks) / TimeSpan.TicksPerSecond);
        set => m_lPointSentTicks = Account.GetServerDateNow().Ticks - value * TimeSpan.TicksPerSecond;
    }

    public int a_iRaidDate { get; set; }

    public long a_lExp { get; set; }

    public KQ_ClassType a_eClassType { get; set; }

    /// <summary>True while a friendship point is being sent to this player.</summary>
    public bool IsFriendshipSend { get; set; }

    /// <summary>True if it is too early to send this player another friendship point.</summary>
    public bool CoolsDown => a_iHeartDate < SecondsBetweenPoints;

    public int Level => KQ_LevelData.ExpToLevelData(a_lExp)?.a_iLevel ?? 0;

    /// <summary>
    /// Adds everything that a row shows of the player. The time until the next friendship point counts in minutes,
    /// because rows show no seconds.
    /// </summary>
    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(a_lUserID);
        hash.Add(a_lExp);
        hash.Add((long)a_eClassType);
        hash.Add(a_iLoginDate);
        hash.Add(IsFriendshipSend);
        hash.Add(CoolsDown);
        hash.Add((SecondsBetweenPoints - a_iHeartDate) / 60);
    }

    /// <summary>Reads the row of a list. Returns null if there is no row.</summary>
    public static KQ_FriendRequestResponse? Read(JsonNode? vDATA)
    {
        if (vDATA == null)
            return null;

        var vPlayer = new KQ_FriendRequestResponse();
        vPlayer.FromJSON(vDATA);
        return vPlayer;
    }

    /// <summary>Reads a search result or recommendation. Those already contain the player's hero.</summary>
    /// <param name="strSearchedName">
    /// The name that was searched for. Used if the row has no name. Its capitals may differ from those of the real
    /// name.
    /// </param>
    public static KQ_FriendRequestResponse ReadWithHero(JsonNode? vDATA, int iGameDB, string strSearchedName = "") =>
        new()
        {
            a_lUserID = KQ_JSONCtrl.GetLONG(vDATA, "Account No"),
            a_strUserName = KQ_JSONCtrl.Get(vDATA, "Nick Name", strSearchedName),
            a_iGameDB = iGameDB,
            a_lExp = KQ_JSONCtrl.GetLONG(vDATA, "EXP"),
            a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vDATA, "Class ID"),
            a_iLoginDate = KQ_JSONCtrl.GetINT(vDATA, "Login Date"),
        };

    public void FromJSON(JsonNode vDATA)
    {
        a_lUserID = KQ_JSONCtrl.GetLONG(vDATA, "Friend ID");
        a_strUserName = KQ_JSONCtrl.Get(vDATA, "Friend Name", "");
        a_iGameDB = KQ_JSONCtrl.GetINT(vDATA, "Game DB");
        a_iLoginDate = KQ_JSONCtrl.GetINT(vDATA, "Login Date");
        a_iHeartDate = KQ_JSONCtrl.GetINT(vDATA, "Heart Date");
        a_iRaidDate = KQ_JSONCtrl.GetINT(vDATA, "Raid Date");
    }

    /// <summary>
    /// Sets the player's hero. Returns false and changes nothing if the hero belongs to somebody else.
    /// </summary>
    public bool CanUpdateTailInfo(long lUserNo, long lExp, KQ_ClassType eClassType)
    {
        if (lUserNo != a_lUserID)
            return false;

        a_lExp = lExp;
        a_eClassType = eClassType;
        return true;
    }
}
