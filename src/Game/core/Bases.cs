namespace Orvane.Game;

/// <summary>The base of all managers.</summary>
public class KQ_MGRBase : KQ_OBJBase;

/// <summary>A manager with work in the frame hooks.</summary>
public class KQ_Manager : KQ_MGRBase;

/// <summary>A manager that acts only when called: it gets no frame hooks, though its routines run.</summary>
public class KQ_SimpleMGR : KQ_MGRBase
{
    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = false;
    }
}

/// <summary>The base of all components that are no managers or screens.</summary>
public class KQ_CompBase : KQ_OBJBase;

/// <summary>A component with work in the frame, shown and hidden hooks.</summary>
public class KQ_Component : KQ_CompBase;

/// <summary>A component that acts only when called: it gets no frame hooks, though its routines run.</summary>
public class KQ_SimpleComp : KQ_CompBase
{
    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = false;
    }
}
