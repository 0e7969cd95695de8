namespace Orvane.Game;

/// <summary>The modes that explain their rules when the player opens them for the first time.</summary>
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
