namespace Orvane.Game;

/// <summary>Extra reward that a stage gives once. It is part of the stage's row in the stage table.</summary>
public class KQ_ExtraRewardDATA(KQ_ExtraRewardTYPE eType, JsonNode vData)
{
    private readonly KQ_ExtraRewardTYPE m_eRewardsTYPE = eType;
    private readonly int m_iRewardsID = KQ_JSONCtrl.GetINT(vData, "iAddRewardsID", 0);
    private readonly int m_iRewardsCount = KQ_JSONCtrl.GetINT(vData, "iAddRewardsCount", 0);
    private readonly int m_iObjectIndex = KQ_JSONCtrl.GetINT(vData, "iObjectIndex", 0);

    public KQ_ExtraRewardTYPE a_eRewardsTYPE => m_eRewardsTYPE;
    public int a_iRewardsID => m_iRewardsID;
    public int a_iRewardsCount => m_iRewardsCount;
    public int a_iObjectIndex => m_iObjectIndex;
}
