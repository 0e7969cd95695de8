namespace Orvane.Game;

/// <summary>The content modes that explain themselves on the first visit.</summary>
public enum KQ_ExplanatinTYPE
{
    Suppression = 0,
    Battlefield = 1,
    Raid = 2,
    Kaya = 3,
    Daily = 4,
    Arena = 5,
    Guild = 6,
    Count = 7,
}
