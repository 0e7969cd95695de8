namespace Orvane.Game;

/// <summary>What happened between two friends.</summary>
public enum KQ_FriendItemEventAction
{
    Req,
    Accept,
    Refuse,
    Delete,

    /// <summary>Something has come by mail, from a friend or as a reward.</summary>
    Mail,

    /// <summary>A field has counted a deed for a player who was elsewhere by then.</summary>
    MissionProgress,
}

/// <summary>Whose heroes a tail call asks for: the friends', or those of the received or the sent requests.</summary>
public enum KQ_FriendListRequestType : byte
{
    basic,
    sns,
    req,
    ack,
    count,
}

/// <summary>A friend. The list names him; his hero comes later, from his own game database.</summary>
public sealed class KQ_FriendInfo
{
    public long a_lFriendAccNo { get; set; }

    public long a_lExp { get; set; }

    public string a_strFriendName { get; set; } = "";

    public int a_iGameDB { get; set; }

    /// <summary>Seconds since he was last seen; 0 while he is here.</summary>
    public int a_iLastLoginTime { get; set; }

    /// <summary>Seconds since he was last sent a friendship point.</summary>
    public int a_iHeartSendTime { get; set; }

    public KQ_ClassType a_eClassType { get; set; }

    /// <summary>For those who stand in a list of friends without being one.</summary>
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
        (a_lFriendAccNo, a_lExp, a_strFriendName, a_iGameDB) = (lFriendAccNo, lExp, strFriendName, iGameDB);
        (a_eClassType, a_iLastLoginTime, a_iHeartSendTime) = (eClassType, iLastLoginTime, iHeartSendTime);
    }

    public void FromJSON(JsonNode? vDATA)
    {
        if (KQ_FriendRequestResponse.Read(vDATA) is { } vHead)
        {
            Init(
                vHead.a_lUserID,
                a_lExp,
                vHead.a_strUserName,
                vHead.a_iGameDB,
                a_eClassType,
                vHead.a_iLoginDate,
                vHead.a_iHeartDate
            );
        }
    }

    public bool TryTailDATA(long lAccNo, long lExp, KQ_ClassType eClassType)
    {
        if (lAccNo == a_lFriendAccNo)
            (a_lExp, a_eClassType) = (lExp, eClassType);
        return lAccNo == a_lFriendAccNo;
    }
}

/// <summary>Another player, as a row of any list of people shows him.</summary>
[OptionalColumns("Raid Date", "Nick Name")]
public sealed class KQ_FriendRequestResponse
{
    public const int SecondsBetweenPoints = 86_400;

    private long m_lPointSentTicks;

    public long a_lUserID { get; set; }

    public string a_strUserName { get; set; } = "";

    public int a_iGameDB { get; set; }

    /// <summary>Seconds since he was last seen; 0 while he is here.</summary>
    public int a_iLoginDate { get; set; }

    /// <summary>Seconds since he was last sent a friendship point. They run on while a list shows him.</summary>
    public int a_iHeartDate
    {
        get => int.CreateSaturating((Account.GetServerDateNow().Ticks - m_lPointSentTicks) / TimeSpan.TicksPerSecond);
        set => m_lPointSentTicks = Account.GetServerDateNow().Ticks - value * TimeSpan.TicksPerSecond;
    }

    public int a_iRaidDate { get; set; }

    public long a_lExp { get; set; }

    public KQ_ClassType a_eClassType { get; set; }

    /// <summary>A point for him is on its way.</summary>
    public bool IsFriendshipSend { get; set; }

    public bool CoolsDown => a_iHeartDate < SecondsBetweenPoints;

    public int Level => KQ_LevelData.ExpToLevelData(a_lExp)?.a_iLevel ?? 0;

    /// <summary>What a row shows of him. The time to his next gift is told in minutes.</summary>
    public void Watch(ref StateHash hash)
    {
        hash.Add(a_lUserID);
        hash.Add(a_lExp);
        hash.Add((long)a_eClassType);
        hash.Add(a_iLoginDate);
        hash.Add(IsFriendshipSend);
        hash.Add(CoolsDown);
        hash.Add((SecondsBetweenPoints - a_iHeartDate) / 60);
    }

    /// <summary>From the row of a list; none for a missing row.</summary>
    public static KQ_FriendRequestResponse? Read(JsonNode? vDATA)
    {
        var vPlayer = vDATA == null ? null : new KQ_FriendRequestResponse();
        vPlayer?.FromJSON(vDATA!);
        return vPlayer;
    }

    /// <summary>From a search hit or a recommendation, which come with their hero.</summary>
    /// <param name="strSought">The name as it was typed, which may differ from his own in capitals.</param>
    public static KQ_FriendRequestResponse Found(JsonNode? vDATA, int iGameDB, string strSought = "") =>
        new()
        {
            a_lUserID = KQ_JSONCtrl.GetLONG(vDATA, "Account No"),
            a_strUserName = KQ_JSONCtrl.Get(vDATA, "Nick Name", strSought),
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

    public bool CanUpdateTailInfo(long lUserNo, long lExp, KQ_ClassType eClassType)
    {
        if (lUserNo == a_lUserID)
            (a_lExp, a_eClassType) = (lExp, eClassType);
        return lUserNo == a_lUserID;
    }
}
