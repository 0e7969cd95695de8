namespace Orvane.Game;

public partial class KQ_ChattingMGR
{
    private readonly OrderedDictionary<long, KQ_WhisperRoom> m_dicWHISPERROOMs = [];

    /// <summary>The conversations, by the partner's account number.</summary>
    public OrderedDictionary<long, KQ_WhisperRoom> a_dicWHISPERROOMs => m_dicWHISPERROOMs;

    public void ResetWhisperRoomList(IEnumerable<JsonNode> vRows)
    {
        m_dicWHISPERROOMs.Clear();
        foreach (var vRow in vRows)
        {
            var vRoom = new KQ_WhisperRoom();
            vRoom.FromJSON(vRow);
            m_dicWHISPERROOMs.TryAdd(vRoom.a_lTargetNo, vRoom);
        }
    }
}
