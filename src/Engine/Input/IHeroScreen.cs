namespace Orvane.Engine;

/// <summary>A screen with a hero whom the player moves. See <see cref="Input.HeroScreen"/>.</summary>
public interface IHeroScreen
{
    /// <summary>True while arrow keys and the gamepad's stick move the hero. False in a menu, for example.</summary>
    bool AreArrowsForHero { get; }

    /// <summary>True if the gamepad's D-pad also moves the hero. Otherwise, it moves the keyboard focus.</summary>
    bool IsDPadForHero { get; }
}
