namespace Orvane.Game;

/// <summary>The mix panel's share of a reply: how the last mix ended.</summary>
public partial class KQ_MixItemCtrl : KQ_SimpleComp
{
    /// <summary>The serial of the item that the last mix gave; 0 before the first.</summary>
    public static long a_lResultNewSerialNo { get => Client.State<LastMix>().Serial; set => Client.State<LastMix>().Serial = value; }

    public static bool a_IsSuccess { get => Client.State<LastMix>().Succeeded; set => Client.State<LastMix>().Succeeded = value; }

    private sealed class LastMix
    {
        public long Serial;
        public bool Succeeded = true;
    }
}
