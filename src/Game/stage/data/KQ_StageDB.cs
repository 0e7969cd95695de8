namespace Orvane.Game;

/// <summary>A hero's record of one stage: how often they have cleared it with each grade.</summary>
public class KQ_StageDB
{
    public const string m_strStageFailedCount = "Failed";
    public const string m_strStageIDKEY = "Stage ID";
    public const string m_strLastClearKEY = "Last Clear";

    private KQ_StageResult m_eResult = KQ_StageResult.None;
    private int[] m_iSucceeded = new int[(int)KQ_StageResult.Count];
    private int m_iFailed;
    private DateTime m_timeLastClear;
    private KQ_ExtraRewardSTATE m_eExtraRewardSTATE;
    private KQ_StageData? m_vStageData;

    public KQ_StageResult a_eResult
    {
        get => m_eResult;
        set => m_eResult = value;
    }
    public int[] a_iSucceeded
    {
        get => m_iSucceeded;
        set => m_iSucceeded = value;
    }
    public int a_iFailed
    {
        get => m_iFailed;
        set => m_iFailed = value;
    }
    public DateTime a_timeLastClear
    {
        get => m_timeLastClear;
        set => m_timeLastClear = value;
    }
    public KQ_ExtraRewardSTATE a_eExtraRewardSTATE
    {
        get => m_eExtraRewardSTATE;
        set => m_eExtraRewardSTATE = value;
    }
    public KQ_StageData? a_vStageData => m_vStageData;

    /// <summary>Number of stars for the best grade.</summary>
    public int a_iStarCnt => m_eResult < KQ_StageResult.Count ? KQ_StageResult.Count - m_eResult : 0;
    public bool IsCleared => m_eResult < KQ_StageResult.Count;

    /// <summary>Creates an empty record of the class that the stage's mode uses.</summary>
    public static T? CreateStageDB<T>(KQ_StageData? vData)
        where T : KQ_StageDB
    {
        var vRecord = StageMode.Get(vData).NewRecord();
        vRecord?.Init(vData);
        return vRecord as T;
    }

    public virtual void Init(KQ_StageData? vData)
    {
        m_vStageData = vData;
        Array.Clear(m_iSucceeded);
    }

    /// <summary>Best grade of the hero in this stage, Failed if they have only lost it, or None.</summary>
    public virtual KQ_StageResult GetBestRank()
    {
        int iBestGrade = Array.FindIndex(m_iSucceeded, iClears => iClears > 0);
        if (iBestGrade >= 0)
            return (KQ_StageResult)iBestGrade;

        return m_iFailed >= 1 ? KQ_StageResult.Failed : KQ_StageResult.None;
    }

    /// <summary>Shows the stars of the best grade.</summary>
    /// <param name="vMarks">The stars. The first one is shown only for the best grade.</param>
    public void ShowStars(IReadOnlyList<SceneObject?>? vMarks)
    {
        for (var i = 0; i < vMarks?.Count; i++)
            vMarks[i].OrNull()?.SetActive(i >= (int)m_eResult);
    }

    /// <summary>
    /// Reads the hero's record of a stage: how often they reached each grade, and how often they lost.
    /// </summary>
    public virtual void FromJSON(JsonNode? vData)
    {
        if (vData == null)
            return;

        for (var eGrade = KQ_StageResult.Perfect; eGrade < KQ_StageResult.Count; eGrade++)
            m_iSucceeded[(int)eGrade] = KQ_JSONCtrl.GetINT(vData, eGrade.ToString(), 0);

        m_eExtraRewardSTATE = (KQ_ExtraRewardSTATE)KQ_JSONCtrl.GetBYTE(vData, "btClearReward", 0);
        m_iFailed = KQ_JSONCtrl.GetINT(vData, m_strStageFailedCount, 0);
        m_timeLastClear = KQ_JSONCtrl.GetDateTime(vData, m_strLastClearKEY, bDefaultMax: false);
        m_eResult = GetBestRank();
    }

    /// <summary>
    /// Writes the record in the form in which <see cref="FromJSON"/> reads it. Only the service knows the state of the
    /// extra reward, and adds it.
    /// </summary>
    public virtual JsonNode? ToJSON()
    {
        if (m_vStageData == null)
            return null;

        var vData = JsonNode.Object();
        KQ_JSONCtrl.Set(vData, m_strStageIDKEY, m_vStageData.a_iID);
        KQ_JSONCtrl.Set(vData, m_strStageFailedCount, m_iFailed);
        for (var eGrade = KQ_StageResult.Perfect; eGrade < KQ_StageResult.Count; eGrade++)
            KQ_JSONCtrl.Set(vData, eGrade.ToString(), m_iSucceeded[(int)eGrade]);

        KQ_JSONCtrl.Set(vData, m_strLastClearKEY, m_timeLastClear);
        return vData;
    }

    /// <summary>
    /// Writes the record in the form in which web calls send it. There, the fields only have numbers: 5 is the stage, 6
    /// to 8 count the victories with each grade, and 9 counts the defeats.
    /// </summary>
    public virtual JsonNode? ToAPI()
    {
        if (m_vStageData == null)
            return null;

        var vData = JsonNode.Object();
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV5, m_vStageData.a_iID);
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV9, m_iFailed);
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV6, m_iSucceeded[(int)KQ_StageResult.Perfect]);
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV7, m_iSucceeded[(int)KQ_StageResult.Good]);
        KQ_JSONCtrl.SetString(vData, KQ_Constant.m_strV8, m_iSucceeded[(int)KQ_StageResult.NotBad]);
        return vData;
    }
}

// Record classes of the modes. They add nothing, and only tell the modes apart.
public class KQ_MissionDB : KQ_StageDB;

public class KQ_ValorDB : KQ_StageDB;

public class KQ_JudgmentDB : KQ_StageDB;

public class KQ_DayliDungeonDB : KQ_StageDB;

public class KQ_KayaTowerDB : KQ_StageDB;

public class KQ_RaidDB : KQ_StageDB;

public class KQ_ArenaDB : KQ_StageDB;

public class KQ_TerritoryDB : KQ_StageDB;

public class KQ_PlunderDB : KQ_StageDB;

public class KQ_DuelDB : KQ_StageDB;

public class KQ_RTDuelDB : KQ_StageDB;

public class KQ_MeleeDB : KQ_StageDB;

public class KQ_RealTimeRaidDB : KQ_StageDB;

public class KQ_FreeFight : KQ_StageDB;
