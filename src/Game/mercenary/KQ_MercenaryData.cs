namespace Orvane.Game;

/// <summary>
/// A hero's mercenary points and training result. "Mercenary" points are earned by being hired, "command" points by
/// hiring others.
/// </summary>
public class KQ_MercenaryData
{
    private const string PlayTimeKey = "Play Time";

    public int m_iMiniGameScore;
    public float m_fMiniGamePlayTime;
    public int m_iMercenaryPoint;
    public int m_iWeekMercenaryPoint;
    public int m_iCommandPoint;
    public int m_iWeekCommandPoint;
    public int m_iMeleePoint;

    public int a_iMiniGameScore
    {
        get => m_iMiniGameScore;
        set => m_iMiniGameScore = value;
    }
    public float a_fMiniGamePlayTime
    {
        get => m_fMiniGamePlayTime;
        set => m_fMiniGamePlayTime = value;
    }
    public int a_iMercenaryPoint
    {
        get => m_iMercenaryPoint;
        set => m_iMercenaryPoint = value;
    }
    public int a_iWeekMercenaryPoint
    {
        get => m_iWeekMercenaryPoint;
        set => m_iWeekMercenaryPoint = value;
    }
    public int a_iCommandPoint
    {
        get => m_iCommandPoint;
        set => m_iCommandPoint = value;
    }
    public int a_iWeekCommandPoint
    {
        get => m_iWeekCommandPoint;
        set => m_iWeekCommandPoint = value;
    }
    public int a_iMeleePoint
    {
        get => m_iMeleePoint;
        set => m_iMeleePoint = value;
    }

    public KQ_MercenaryData() { }

    public KQ_MercenaryData(JsonNode vDATA) => Load(vDATA, bHasUnsavedTraining: false);

    /// <summary>Reads the points and the training result from a row of the service.</summary>
    /// <param name="bHasUnsavedTraining">
    /// Whether the hero has trained since the last save. If so, the local result is kept if it has the longer play
    /// time.
    /// </param>
    public void Load(JsonNode vDATA, bool bHasUnsavedTraining)
    {
        float fSavedPlayTime = KQ_JSONCtrl.GetFLOAT(vDATA, PlayTimeKey);
        bool bKeepsLocalResult = bHasUnsavedTraining && m_fMiniGamePlayTime > fSavedPlayTime;
        if (!bKeepsLocalResult)
        {
            m_iMiniGameScore = KQ_JSONCtrl.GetINT(vDATA, "Mini game score");
            m_fMiniGamePlayTime = fSavedPlayTime;
        }

        m_iMeleePoint = KQ_JSONCtrl.GetINT(vDATA, "Melee Point");
        ReadPoints(vDATA);
    }

    public int GetPoint(KQ_MercenaryKindType eKind, bool bWeek) =>
        eKind switch
        {
            KQ_MercenaryKindType.Selection => bWeek ? m_iWeekMercenaryPoint : m_iMercenaryPoint,
            KQ_MercenaryKindType.Command => bWeek ? m_iWeekCommandPoint : m_iCommandPoint,
            _ => 0,
        };

    /// <summary>Sets the weekly points of a kind. Does nothing if the number is negative.</summary>
    public void SetWeekPoint(KQ_MercenaryKindType eKind, int iPoint)
    {
        if (iPoint < 0)
            return;

        if (eKind == KQ_MercenaryKindType.Selection)
            m_iWeekMercenaryPoint = iPoint;
        else if (eKind == KQ_MercenaryKindType.Command)
            m_iWeekCommandPoint = iPoint;
    }

    /// <summary>Reads the points from the first row of a table in a reply.</summary>
    public void SaveMercenaryPoint(JsonNode vDATA)
    {
        if (vDATA[0] is { } vRow)
            ReadPoints(vRow);
    }

    /// <summary>Reads the training result from the first row of a table in a reply.</summary>
    public void SaveMiniGame(JsonNode vDATA)
    {
        if (vDATA[0] is not { } vRow)
            return;

        m_iMiniGameScore = KQ_JSONCtrl.GetINT(vRow, "Score");
        m_fMiniGamePlayTime = KQ_JSONCtrl.GetFLOAT(vRow, PlayTimeKey);
    }

    private void ReadPoints(JsonNode vRow)
    {
        m_iMercenaryPoint = KQ_JSONCtrl.GetINT(vRow, "Mercenary Point");
        m_iWeekMercenaryPoint = KQ_JSONCtrl.GetINT(vRow, "Week Mercenary Point");
        m_iCommandPoint = KQ_JSONCtrl.GetINT(vRow, "Command Point");
        m_iWeekCommandPoint = KQ_JSONCtrl.GetINT(vRow, "Week Command Point");
    }
}
