namespace Orvane.Game;

/// <summary>Keeps what the player can read in the chat and in the ticker.</summary>
public partial class KQ_ChattingMGR : KQ_SimpleMGR
{
    public static KQ_ChattingMGR a_inst => KQ_SingletonOBJ<KQ_ChattingMGR>.a_inst;

    /// <summary>The kept lines, oldest first.</summary>
    public List<KQ_ChatInfo> a_vChatLog { get; } = [];

    /// <summary>The server's notices that the ticker draws from.</summary>
    public List<string> a_vBMInfoLog { get; } = [];

    /// <summary>The notices that the player has dismissed.</summary>
    public List<string> a_vBMDeleteLog { get; } = [];
}
