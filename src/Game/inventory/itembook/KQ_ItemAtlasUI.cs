namespace Orvane.Game;

/// <summary>The book of all sets, or the view of one package's set.</summary>
public enum KQ_AtlasType
{
    basic = 0,
    package = 1,
}

/// <summary>The item book's screen.</summary>
public partial class KQ_ItemAtlasUI : KQ_UIBaseEx
{
    /// <summary>What the book shows when it next opens.</summary>
    public static KQ_AtlasType a_eAtlasType { get => Client.State<Opening>().Type; set => Client.State<Opening>().Type = value; }

    private sealed class Opening
    {
        public KQ_AtlasType Type;
    }
}
