namespace Orvane.Game.Tests;

/// <summary>The keys that control the hero in a fight, by what they do.</summary>
public static class Controls
{
    public const Key RunNorth = Key.W;
    public const Key RunWest = Key.A;
    public const Key RunSouth = Key.S;
    public const Key RunEast = Key.D;
    public const Key Attack = Key.J;
    public const Key Dodge = Key.Space;
    public const Key Skill1 = Key.Digit1;
    public const Key Skill2 = Key.Digit2;
    public const Key Skill3 = Key.Digit3;
    public const Key AncientSkill = Key.Digit4;
    public const Key DrinkPotion = Key.Q;
}
