// Values that mesh.vert calculates for each corner and mesh.frag reads for each pixel. BETWEEN is "out" in mesh.vert and "in" in
// mesh.frag.
#ifndef DEPTH
CENTRED BETWEEN vec4 vColor;
#if defined(UNLIT)
#elif defined(PIXEL_LIGHT)
CENTRED BETWEEN vec4 vWorld;
CENTRED BETWEEN vec4 vNormal;
CENTRED BETWEEN vec4 vFog;
CENTRED BETWEEN vec4 vLamps;
#elif SHADOW_TAPS > 0
BETWEEN vec4 vShaded;
BETWEEN vec3 vInShadowMap;
#endif
#if defined(TEXTURED)
BETWEEN vec2 vUv;
#elif defined(GRAINY)
BETWEEN vec4 vGrain;
flat BETWEEN vec2 vSide;
#endif
#ifdef DISSOLVE
BETWEEN vec3 vLocal;
#endif
#endif
