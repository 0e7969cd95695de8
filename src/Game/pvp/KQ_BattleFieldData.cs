namespace Orvane.Game;

/// <summary>Rules of a battlefield stage.</summary>
[ChartRow(KQ_ChartType.BattleFieldData)]
public partial class KQ_BattleFieldData : KQ_ChartData
{
    /// <summary>Time in which the players of a team can vote about an idle team member.</summary>
    public const float VoteSeconds = 10;

    /// <summary>
    /// Extra time at the end of the opening hours. Players can finish the fight against the current boss, but no new
    /// boss appears.
    /// </summary>
    public const int ExtraSeconds = 300;

    public const int SecondsBetweenBosses = 60;

    private int m_iStageID;
    private float m_fMaxBuff;
    private byte m_btMaxKill;
    private byte m_btExpulsion;
    private float m_fNoActionTime;
    private byte m_btDeath;
    private float m_fLimitTime;
    private float m_fRate;

    public int a_iStageID => m_iStageID;
    public float a_fMaxBuff => m_fMaxBuff;
    public byte a_btMaxKill => m_btMaxKill;
    public byte a_btExpulsion => m_btExpulsion;
    public float a_fNoActionTime => m_fNoActionTime;
    public byte a_btDeath => m_btDeath;
    public float a_fLimitTime => m_fLimitTime;
    public float a_fRate => m_fRate;
}
