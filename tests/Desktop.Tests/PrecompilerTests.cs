using System.Runtime;
using System.Runtime.CompilerServices;

namespace Orvane.Desktop.Tests;

public sealed class PrecompilerTests
{
    [Fact]
    public void The_precompiler_compiles_all_methods_before_their_first_call()
    {
        Precompiler.Start(typeof(PrecompilerTests).Assembly).Join();

        long before = JitInfo.GetCompiledMethodCount(currentThread: true);
        int answer = new NeverCalled().Answer();
        Assert.Equal((before, 42), (JitInfo.GetCompiledMethodCount(currentThread: true), answer));
    }

    private class NeverCalled
    {
        [MethodImpl(MethodImplOptions.NoInlining)]
        public virtual int Answer() => 42;
    }
}
